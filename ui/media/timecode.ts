import { framesPerSecond } from "../../common/edit/frames.ts";

/** Hours, minutes, seconds and frames: "00:01:05:12". It names the frame that is seen. */
export function formatTimecode(seconds: number): string {
  // Times that were added up, or told by a file, may be a little less than whole.
  const frames = Math.floor((seconds || 0) * framesPerSecond + 0.03);
  const whole = Math.floor(frames / framesPerSecond);
  return [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60, frames % framesPerSecond]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}
