/** A part of a scene that is filmed by itself. */
export interface TakeFlowSegment {
  /** From 1. */
  segmentNumber: number;
  description: string;
  /** Seconds. */
  estimatedDuration: number;
  content: string;
}

/** Longer scenes are taken apart. */
const longestSegment = 20;

/** How long a text is on the screen, in seconds. */
export function estimateTextSeconds(text: string): number {
  const seconds = text.split("\n").reduce((total, line) => total + secondsOf(line), 0);
  return Math.min(Math.max(seconds, 5), 60);
}

export function segmentSceneContent(content: string, heading: string): TakeFlowSegment[] {
  const seconds = estimateTextSeconds(content);
  if (seconds < longestSegment) {
    return [{ segmentNumber: 1, description: heading, estimatedDuration: seconds, content }];
  }
  const parts: { lines: string[]; seconds: number }[] = [];
  for (const line of content.split("\n")) {
    const part = parts.at(-1);
    const more = secondsOf(line);
    if (part && (!line.trim() || part.seconds + more <= longestSegment)) {
      part.lines.push(line);
      part.seconds += more;
    } else parts.push({ lines: [line], seconds: more });
  }
  return parts.map(({ lines, seconds }, index) => ({
    segmentNumber: index + 1,
    description: `${heading} - Part ${index + 1}`,
    estimatedDuration: seconds,
    content: lines.join("\n"),
  }));
}

/** Cues and other short capitals take no time of their own. */
function secondsOf(line: string): number {
  const text = line.trim();
  const isShout = text === text.toUpperCase();
  if (!text || (isShout && text.split(" ").length <= 3)) return 0;
  return isShout ? 3 : 2 * text.split(/\s+/).length;
}
