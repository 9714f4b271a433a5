import { ComingRoom } from "../kit/coming-room.tsx";

/** Always there, and seen only in its own tab. */
export function DirectTab({ isShown }: { isShown: boolean }) {
  return isShown && <ComingRoom name="Direct" line="Scenes will be shot here." />;
}

/** Stands beside the script. */
export const ScenesSidePanel = () => <ComingRoom name="Scenes" line="Your scenes will be listed here." />;

/** Stands in Direct and in Create. */
export const SceneStripsPanel = () => (
  <ComingRoom name="Scenes" line="Scenes and their takes will stand here." />
);
