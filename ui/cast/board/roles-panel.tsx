/*
 * Lists the characters of the script as cards, with a count of how many are cast, and takes actors
 * that are dropped on them. Who plays whom comes from the cast store and is found by the role's
 * name, while selection and locked scenes come from the board that the other panels share. A click
 * selects a role; a double click clears the selection and opens the role for editing. A drop
 * writes the new casting to the cast store, and the cards show it on the next render.
 */
import type { CharacterRecord } from "../../../common/production.ts";
import { shownNumber } from "../../../common/screenplay/scene-numbers.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { Face } from "../face.tsx";
import { resetSelection, selectRole, useBoard } from "./board.ts";
import card from "./card.module.css";
import { openRole } from "./cast-mode-memory.ts";
import panel from "./panel.module.css";
import styles from "./roles.module.css";
import { facts } from "./roles.ts";

/** Everybody in the script, and who plays them. */
export function RolesPanel() {
  const characters = useProductionStore((state) => state.characters);
  // Taken without a selector, so that the panel renders on changes in the cast store. A selector
  // for whoPlays alone would compare functions, not what they answer.
  const { whoPlays } = useCastStore();
  const { selectedRoleId, selectedSceneNumber } = useBoard();
  const cast = characters.filter(({ name }) => whoPlays(name)).length;
  return (
    <div className={panel.column}>
      <header className={panel.head}>
        <h2>ROLES</h2>
        <span>
          {cast}/{characters.length} cast
        </span>
      </header>
      {characters.length === 0 && (
        <EmptyState title="No roles yet" text="Write character elements in the screenplay" />
      )}
      <div className={panel.scroll}>
        <ul className={card.list} aria-label="Roles">
          {characters.map((character) => (
            <li key={character.id}>
              <RoleCard
                character={character}
                actor={whoPlays(character.name)}
                isSelected={character.id === selectedRoleId}
                isHighlighted={selectedSceneNumber !== null && character.scenes.includes(selectedSceneNumber)}
                onClick={() => selectRole(character.id)}
                onDoubleClick={() => {
                  // The browser sends the single clicks before the double click, so the selection
                  // has already been changed by the time this runs.
                  resetSelection();
                  openRole(character.id);
                }}
              />
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}

/**
 * A role in eleven scenes shows eight numbers and "+3".
 */
const mostScenes = 8;

/** An actor who is dropped on it plays the role, unless it is in a scene whose casting is locked. */
function RoleCard({
  character: { name, gender, age, scenes },
  actor,
  isSelected,
  isHighlighted,
  onClick,
  onDoubleClick,
}: {
  character: CharacterRecord;
  actor: Actor | undefined;
  isSelected: boolean;
  isHighlighted: boolean;
  onClick: () => void;
  onDoubleClick: () => void;
}) {
  const script = useProductionStore((state) => state.scenes);
  // One locked scene is enough: a role in scenes 2 and 5 takes no drop while either is locked. A
  // role without scenes is not held back. The lock is checked against the numbers in the
  // character's record, not against the shown ones.
  const isLocked = useBoard(({ lockedScenes }) => scenes.some((scene) => lockedScenes.includes(scene)));
  const { zone } = useDrop({
    accepts: ["actor"],
    disabled: isLocked,
    // This actor is the one being dropped and hides the prop of the same name, which is whoever
    // plays the role now.
    onDrop({ actor }) {
      // Cleared before the id is looked at, so the board stops showing a dragged actor even when
      // the drop casts nobody.
      useBoard.setState({ draggedActor: null });
      if (actor?.id) useCastStore.getState().assignActorToCharacter(name, actor.id);
    },
  });
  // Scenes without a shown number drop out here, so the "+" tag counts what can be shown, not the
  // length of the record's list. The order is by number, not by text.
  const numbers = scenes.flatMap((scene) => shownNumber(script, scene) ?? []).sort((a, b) => a - b);
  return (
    <button
      {...zone}
      type="button"
      className={`${card.card} ${styles.role}`}
      aria-pressed={isSelected}
      data-lit={isHighlighted ? "" : undefined}
      data-cast={actor ? "" : undefined}
      data-tip="Click to highlight scenes · Double-click to edit role"
      onClick={onClick}
      onDoubleClick={onDoubleClick}
    >
      <Face actor={actor} gender={gender} size={50} />
      <span className={styles.words}>
        <span className={styles.name} data-cast={actor ? "" : undefined}>
          <span>{name}</span>
          <Icon name={actor ? "check" : "minus"} size={13} />
        </span>
        <small className={card.line}>{facts(gender, age)}</small>
        <small className={card.line}>{actor ? `Cast: ${actor.name}` : "Uncast"}</small>
      </span>
      <span className={`${card.tags} ${styles.scenes}`}>
        {numbers.slice(0, mostScenes).map((number) => (
          <span key={number} className={card.tag}>
            {number}
          </span>
        ))}
        {numbers.length > mostScenes && <span className={card.tag}>+{numbers.length - mostScenes}</span>}
        <small className={card.onPointing}>Double-click to edit</small>
      </span>
    </button>
  );
}
