import { ComingRoom } from "../kit/coming-room.tsx";

export const EffectsPanel = () => <ComingRoom name="Effects" line="Clips get a new look here." />;
export { ClipBin } from "./bin/clip-bin.tsx";
export { Timeline } from "./timeline/timeline.tsx";
export { ProgramMonitor } from "./viewer/program-monitor.tsx";
export { SourceViewer } from "./viewer/source-viewer.tsx";
