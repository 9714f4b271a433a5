import { useEffect, useEffectEvent } from "react";
import { useStore } from "zustand";
import { Spinner } from "../../kit/spinner.tsx";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./random.module.css";
import { randomActorTexts, runRandomActorGeneration } from "./random-run.ts";

/** Nothing to decide here: the actor comes by themselves. */
export function RandomActorProgress() {
  const { creation, stored, finish } = useCreationPanel();
  const now = useStore(creation.random, ({ text }) => text);
  const actorId = useStore(creation.screen, ({ storedActorId }) => storedActorId);
  useEffect(() => runRandomActorGeneration(creation), [creation]);
  const introduce = useEffectEvent((actorId: string) => {
    stored(actorId);
    finish(actorId);
  });
  useEffect(() => {
    if (actorId) introduce(actorId);
  }, [actorId]);
  return (
    <section className={styles.progress} aria-label="Creating Actor">
      <Spinner size={56} label="Creating Actor" />
      <h1>Creating Actor</h1>
      <p role="status">{randomActorTexts[now]}</p>
      <div className={styles.dots}>
        {randomActorTexts.map((text, index) => (
          <i key={text} data-is={index < now ? "done" : index === now ? "now" : "later"} />
        ))}
      </div>
    </section>
  );
}
