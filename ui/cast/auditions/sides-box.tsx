import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { counted } from "../../../common/words.ts";
import { PanelHeading } from "../../kit/panel.tsx";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import styles from "./auditions.module.css";

/** What the actors read. They know which scene they are in. */
export function SidesBox({ sceneNumber }: { sceneNumber: number }) {
  const screenplay = useScreenplayStore((state) => state.screenplayJSON);
  const blocks = getSceneElements(screenplay, sceneNumber).slice(1);
  return (
    <section className={styles.sides} aria-label="Sides" tabIndex={-1}>
      <PanelHeading title="Sides">
        <span>{blocks.length > 0 ? counted(blocks.length, "block") : "No content yet"}</span>
      </PanelHeading>
      {blocks.map(({ type, text }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity but their place.
        <p key={place} data-type={type}>
          {text}
        </p>
      ))}
      {blocks.length === 0 && (
        <p>{screenplay ? "No content found for this scene" : "Write your screenplay to see sides here"}</p>
      )}
    </section>
  );
}
