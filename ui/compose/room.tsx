import { ComingRoom } from "../kit/coming-room.tsx";

export const ComposePanel = () => <ComingRoom name="Music" line="Moods and styles will be chosen here." />;
export const ComposeActionBar = () => null;
export const ComposeRightPanel = () => (
  <ComingRoom name="Takes" line="Music and effects will be heard here." />
);
