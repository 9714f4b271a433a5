import { useEffect } from "react";
import { ComingRoom } from "../kit/coming-room.tsx";
import { useProgram, useProgramKeys } from "./program.ts";

export const EffectsPanel = () => <ComingRoom name="Effects" line="Clips get a new look here." />;
export const SourceViewer = () => <ComingRoom name="Source" line="A clip from the bin will play here." />;
export function ProgramMonitor() {
  useEffect(() => useProgram.getState().enter(), []);
  useProgramKeys();
  return <ComingRoom name="Program" line="Your cut will play here." />;
}
export const ClipBin = () => <ComingRoom name="Clips" line="Takes and imports will be kept here." />;
export { Timeline } from "./timeline/timeline.tsx";
