/*
 * Lists the scenes as cards that can be dragged away to be cast, each saying how many of its roles
 * still lack an actor. The tab joins the production store, the cast store and the shared board
 * into plain props, and the card only draws them. A card reports back through the board: a click
 * selects the scene, and a drag notes the scene's number until it ends. Scenes are known to the
 * stores by their number, but are read by the user by their place in the list.
 */
import type { SceneRecord } from "../../../common/production.ts";
import { startDrag } from "../../kit/drag.ts";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { selectScene, useBoard } from "./board.ts";
import card from "./card.module.css";
import panel from "./panel.module.css";
import { rolesIn } from "./roles.ts";
import styles from "./scenes.module.css";

/** The scenes of the film, to be dragged into the middle. */
export function ScenesTab() {
  const { scenes, characters } = useProductionStore();
  const inSight = useRestLater(scenes, 12);
  const { whoPlays } = useCastStore();
  const { selectedRoleId, selectedSceneNumber, draggedSceneNumber } = useBoard();
  // Undefined when no role is selected or the selected one has left the script; then no scene is
  // highlighted.
  const selectedRole = characters.find(({ id }) => id === selectedRoleId);
  if (scenes.length === 0) {
    return <EmptyState title="No scenes yet" text="Write INT./EXT. headings in the screenplay" />;
  }
  // Worked out once for each name, so a role in many scenes isn't looked up again for each card.
  // Every role of a scene is found in it, as both come from the same list of characters.
  const isCast = new Map(characters.map(({ name }) => [name, Boolean(whoPlays(name))]));
  return (
    <>
      <p className={panel.hint}>Drag a scene into the center to start casting</p>
      <ul className={card.list} aria-label="Scenes">
        {inSight.map((scene, index) => (
          <li key={scene.number}>
            <CastingSceneCard
              scene={scene}
              place={index + 1}
              rolesInScene={rolesIn(characters, scene.number).map(({ name }) => ({
                name,
                isCast: isCast.get(name)!,
              }))}
              isSelected={scene.number === selectedSceneNumber}
              isHighlighted={selectedRole?.scenes.includes(scene.number) ?? false}
              isDragging={scene.number === draggedSceneNumber}
            />
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * A scene with six roles shows four tags and "+2". A tag carries just the first word of a name, so
 * "OLD SAILOR" is shortened to "OLD".
 */
const mostRoles = 4;

function CastingSceneCard({
  scene: { number, intExt, location, timeOfDay },
  place,
  rolesInScene,
  isSelected,
  isHighlighted,
  isDragging,
}: {
  scene: SceneRecord;
  /** In the script. */
  place: number;
  /**
   * The name is the whole one. It serves as the React key too, since two roles may share a first
   * word.
   */
  rolesInScene: { name: string; isCast: boolean }[];
  isSelected: boolean;
  isHighlighted: boolean;
  isDragging: boolean;
}) {
  const uncast = rolesInScene.filter((role) => !role.isCast).length;
  // The length has to be checked as well: a scene without roles has nobody uncast either, but
  // reads "No roles" and not "Fully cast". With three roles, one of them cast, the card says "2
  // uncast".
  const isFullyCast = rolesInScene.length > 0 && uncast === 0;
  return (
    <button
      type="button"
      className={`${card.card} ${styles.scene}`}
      aria-pressed={isSelected}
      data-lit={isHighlighted ? "" : undefined}
      data-cast={isFullyCast ? "" : undefined}
      data-dragged={isDragging ? "" : undefined}
      data-tip="Click to highlight roles · Drag to audition screen"
      draggable
      onClick={() => selectScene(number)}
      onDragStart={(event) => {
        // What is seen under the pointer names the place in the script, while the data that is
        // dragged holds the scene's number. A missing location or time leaves no empty line.
        const shown = [`SCENE ${place}`, location, timeOfDay ?? ""].filter(Boolean);
        startDrag(event, { scene: number }, { shown });
        // Stays set until the browser reports the end of the drag, which it does after a drop and
        // after a cancelled drag alike.
        useBoard.setState({ draggedSceneNumber: number });
      }}
      onDragEnd={() => useBoard.setState({ draggedSceneNumber: null })}
    >
      <span className={styles.head}>
        <b>SCENE {place}</b>
        <small>{intExt}</small>
        <Icon name="grip" size={14} />
      </span>
      <span className={styles.location}>{location}</span>
      {timeOfDay && <small className={card.line}>{timeOfDay}</small>}
      {rolesInScene.length > 0 && (
        <span className={`${card.tags} ${styles.roles}`}>
          {rolesInScene.slice(0, mostRoles).map((role) => (
            <span key={role.name} className={card.tag} data-cast={role.isCast ? "" : undefined}>
              {role.name.split(/\s/, 1)}
            </span>
          ))}
          {rolesInScene.length > mostRoles && (
            <span className={card.tag}>+{rolesInScene.length - mostRoles}</span>
          )}
        </span>
      )}
      <span className={styles.state} data-is={isFullyCast ? "cast" : uncast > 0 ? "uncast" : undefined}>
        {isFullyCast && <Icon name="check" size={12} />}
        {uncast > 0 && <Icon name="warning" size={12} />}
        {rolesInScene.length === 0 ? "No roles" : isFullyCast ? "Fully cast" : `${uncast} uncast`}
        <span className={card.onPointing}>Drag to audition screen</span>
      </span>
    </button>
  );
}
