import { framesPerSecond } from "../../common/edit/frames.ts";

/** Hours, minutes, seconds and frames: "00:01:05:12". */
export function formatTimecode(seconds: number): string {
  // Whole frames first: 1/24 × 24 is a little less than one.
  const frames = Math.round((seconds || 0) * framesPerSecond);
  const whole = Math.floor(frames / framesPerSecond);
  return [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60, frames % framesPerSecond]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}
