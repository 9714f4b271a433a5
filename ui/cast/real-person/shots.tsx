/*
 * Shows the portraits taken so far as tiles and keeps the chosen kind as the person's primary one.
 * The card in the review step and the saving of the actor read that same value, so a choice here
 * changes both the face shown and the headshot saved.
 */
import { useStore } from "zustand";
import { portraitKinds } from "../../../common/cast/real-person.ts";
import { Choices } from "../../kit/choices.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Signs } from "../../kit/signs.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { portraitNames } from "../view-name.ts";
import styles from "./wizard.module.css";

/** All that were taken. The chosen one is the actor's headshot. */
export function Shots({ title }: { title: string }) {
  const { creation } = useCreationPanel();
  const { actor, primary } = useStore(creation.person);
  const images = actor?.images ?? {};
  // Going through the known kinds gives the tiles a fixed order, whatever order the images came
  // in, and ensures that each tile has a path to show.
  const taken = portraitKinds.filter((kind) => images[kind]);
  return (
    <section className={styles.shots}>
      <PanelHeading title={title}>
        <span className={styles.count}>
          <Signs>✓</Signs> {taken.length} render{taken.length === 1 ? "" : "s"}
        </span>
      </PanelHeading>
      <Choices
        label={title}
        look="tiles"
        columns={5}
        chosen={primary}
        onChoose={(primary) => creation.person.setState({ primary })}
        choices={taken.map((kind) => ({
          id: kind,
          label: portraitNames[kind],
          picture: <Picture className={styles.shot} path={images[kind]!} alt={portraitNames[kind]} />,
        }))}
      />
    </section>
  );
}
