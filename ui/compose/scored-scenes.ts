import { longestMusic, longestSoundEffect } from "../../common/compose/lengths.ts";
import type { CompositionType } from "../../common/compose/takes.ts";
import { endOfPictures } from "../../common/edit/played-cut.ts";
import type { Sequence } from "../../common/edit/timeline.ts";
import type { SceneRecord } from "../../common/production.ts";
import type { TakeRecord } from "../../common/takes.ts";

/** The scenes that a piece is for: those whose takes lie in the sequence. The Master, and a sequence without takes, are
 *  about the whole film. */
export function scoredScenes(
  scenes: readonly SceneRecord[],
  takes: readonly TakeRecord[],
  sequence: Sequence | undefined,
): SceneRecord[] {
  if (!sequence || sequence.isMaster) return [...scenes];
  const clips = sequence.tracks.filter(({ type }) => type === "video").flatMap((track) => track.clips);
  const ids = new Set(clips.filter(({ sourceType }) => sourceType === "take").map((clip) => clip.sourceId));
  const numbers = new Set(takes.filter((take) => ids.has(take.id)).map((take) => take.sceneNumber));
  numbers.delete(0);
  // The script may have lost them since.
  const present = scenes.filter((scene) => numbers.has(scene.number));
  return present.length > 0 ? present : [...scenes];
}

/** How long the pictures are that a piece is for: those of its sequence, or else its scenes' best takes. 0 without any. */
export function picturedSeconds(
  scenes: readonly SceneRecord[],
  takes: readonly TakeRecord[],
  sequence: Sequence | undefined,
): number {
  // A frame is no round part of a second, and the model reads this.
  const cut = sequence ? Math.round(100 * endOfPictures(sequence)) / 100 : 0;
  return cut || filmedSeconds(scoredScenes(scenes, takes, sequence), takes);
}

function filmedSeconds(scenes: readonly SceneRecord[], takes: readonly TakeRecord[]): number {
  return scenes.reduce((sum, scene) => {
    const ofScene = takes.filter((take) => take.sceneNumber === scene.number);
    const best =
      ofScene.findLast((take) => take.metadata?.rating === "green") ??
      ofScene.reduce<TakeRecord | undefined>(
        (newest, take) => (!newest || String(take.createdAt) > String(newest.createdAt) ? take : newest),
        undefined,
      );
    return sum + (best?.metadata?.duration ?? 0);
  }, 0);
}

/** What is asked for: no piece can be longer than the service makes it. */
export function pieceSeconds(pictured: number, type: CompositionType): number {
  return Math.min(pictured > 0 ? pictured : 45, type === "sfx" ? longestSoundEffect : longestMusic);
}

/** Where the last clip ends. */
export function lengthOfSequence(sequence: Sequence | undefined): number {
  return Math.max(
    0,
    ...(sequence?.tracks ?? []).flatMap((track) => track.clips.map((clip) => clip.timelineOut)),
  );
}
