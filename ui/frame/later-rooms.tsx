import { EmptyState } from "../kit/panel.tsx";
import styles from "./rooms.module.css";

/** Rooms and panels that are still to be built. Each takes its place here by name, so that the layouts stay as they
 *  are when it comes. */

function Later({ name, line }: { name: string; line: string }) {
  return (
    <div className={styles.later}>
      <EmptyState title={name} text={line} />
    </div>
  );
}

export const ScenesSidePanel = () => <Later name="Scenes" line="Your scenes will be listed here." />;

export const CreateTab = () => <Later name="Create" line="Pictures for your film will be made here." />;
export const CastMode = () => <Later name="Cast" line="Your actors will find their roles here." />;

export const SceneStripsPanel = () => <Later name="Scenes" line="Scenes and their takes will stand here." />;

/** Always there, and seen only in its own tab. */
export function DirectTab({ isShown }: { isShown: boolean }) {
  return isShown && <Later name="Direct" line="Scenes will be shot here." />;
}

export const ComposePanel = () => <Later name="Music" line="Moods and styles will be chosen here." />;
export const ComposeActionBar = () => null;
export const ComposeRightPanel = () => <Later name="Takes" line="Music and effects will be heard here." />;
export const EffectsPanel = () => <Later name="Effects" line="Clips get a new look here." />;
export const SourceViewer = () => <Later name="Source" line="A clip from the bin will play here." />;
export const ProgramMonitor = () => <Later name="Program" line="Your cut will play here." />;
export const ClipBin = () => <Later name="Clips" line="Takes and imports will be kept here." />;
export const Timeline = () => <Later name="Timeline" line="Your film will be cut here." />;
