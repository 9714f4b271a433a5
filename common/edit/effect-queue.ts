/** A clip that is to be filmed again in another light, weather or style. */
export interface EffectQueueItem {
  /** The clip's source. */
  id: string;
  type: "take" | "imported_video";
  name: string;
  duration: number;
  filePath: string;
  /** What the cut shows of it. */
  part?: ClipPart;
}

/** In seconds. */
export interface ClipPart {
  from: number;
  to: number;
}

/** The same for all clips that would give the same picture. */
export function pictureOfClip({ filePath, part }: Pick<EffectQueueItem, "filePath" | "part">): string {
  return part ? `${filePath} ${part.from.toFixed(2)}-${part.to.toFixed(2)}` : filePath;
}
