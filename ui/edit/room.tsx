import { ComingRoom } from "../kit/coming-room.tsx";

export const EffectsPanel = () => <ComingRoom name="Effects" line="Clips get a new look here." />;
export const ClipBin = () => <ComingRoom name="Clips" line="Takes and imports will be kept here." />;
export { Timeline } from "./timeline/timeline.tsx";
export { ProgramMonitor } from "./viewer/program-monitor.tsx";
export { SourceViewer } from "./viewer/source-viewer.tsx";
