import { ComingRoom } from "../kit/coming-room.tsx";

export { DirectTab } from "./direct-tab.tsx";

/** Stands beside the script. */
export const ScenesSidePanel = () => <ComingRoom name="Scenes" line="Your scenes will be listed here." />;

/** Stands in Direct and in Create. */
export const SceneStripsPanel = () => (
  <ComingRoom name="Scenes" line="Scenes and their takes will stand here." />
);
