/*
 * Gathers short remarks on the cast, the loaded scene and the current selection from the stores,
 * and shows those that apply in a row. It changes nothing itself. A remark whose condition fails
 * leaves a false or empty value, which the filter at the end removes.
 */
import { shownNumber } from "../../../common/screenplay/scene-numbers.ts";
import { counted } from "../../../common/words.ts";
import { Icon } from "../../kit/icon.tsx";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useBoard } from "./board.ts";
import { useCenterState } from "./cast-mode-memory.ts";
import styles from "./status-bar.module.css";

/** One line on how it stands with the cast, and what the keys do. */
export function CastStatusBar() {
  const { characters, scenes } = useProductionStore();
  const { whoPlays, auditions } = useCastStore();
  const board = useBoard();
  const center = useCenterState();
  const cast = characters.filter(({ name }) => whoPlays(name)).length;
  const scene = center.type === "sceneLoaded" ? shownNumber(scenes, center.sceneNumber) : null;
  // The lock is looked up by the scene's own number, not by the one shown to the user.
  const isLocked = center.type === "sceneLoaded" && board.lockedScenes.includes(center.sceneNumber);
  const role = characters.find(({ id }) => id === board.selectedRoleId);
  // The count is marked complete at 3/3 but not at 0/0, hence the check for more than zero. Esc is
  // offered for a selected role or scene, Del only when the selected role has an actor to lose.
  const items = [
    counted(characters.length, "role"),
    <span key="cast" data-complete={cast === characters.length && cast > 0 ? "" : undefined}>
      {cast}/{characters.length} cast
    </span>,
    scene !== null && (
      <span key="scene">
        Scene {scene} loaded {isLocked && <Icon name="lock" size={11} />}
      </span>
    ),
    auditions.length > 0 && `${counted(auditions.length, "audition")} recorded`,
    board.profileActorId && "Viewing actor",
    center.type === "createActor" && "Creating actor…",
    board.draggedActor?.from === "library" && "Dragging actor…",
    (role || board.selectedSceneNumber !== null) &&
      `Esc to deselect${role && whoPlays(role.name) ? " · Del to uncast" : ""}`,
  ].filter(Boolean);
  return (
    <footer className={styles.status}>
      {items.map((item, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no identity but their place.
        <span key={place}>{item}</span>
      ))}
    </footer>
  );
}
