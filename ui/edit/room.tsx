export { ClipBin } from "./bin/clip-bin.tsx";
export { EffectsPanel } from "./effects/effects-panel.tsx";
export { Timeline } from "./timeline/timeline.tsx";
export { ProgramMonitor } from "./viewer/program-monitor.tsx";
export { SourceViewer } from "./viewer/source-viewer.tsx";
