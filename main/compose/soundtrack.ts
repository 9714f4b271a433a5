import path from "node:path";
import type {
  SoundtrackProgressEvent,
  SoundtrackRequest,
  SoundtrackSequence,
} from "../../bridge/contracts/compose.ts";
import { longestMusic, longestSoundEffect } from "../../common/compose/lengths.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import type { OrderKinds } from "../../common/orders.ts";
import { pathSegment } from "../../common/path-segments.ts";
import { messageOf } from "../../common/result.ts";
import { noteInOrder } from "../order-in-work.ts";
import { generateMusic, generateSoundEffect } from "../services/voice/sounds.ts";
import type { Studio } from "../studio.ts";
import { musicBrief, withoutComposers } from "./music-prompt.ts";

/** Scores one sequence after the other into the folder, and tells of each as it is there. One that fails is told too,
 *  and the others go on. Answers how many were tried, and what was made. */
export async function composeSoundtrack(
  studio: Studio,
  { film, folder }: { film: string | null; folder: string },
  request: SoundtrackRequest,
  tell: (progress: SoundtrackProgressEvent) => void,
): Promise<{ completedCount: number; pieces: Piece[] }> {
  const { sequences, compositionType } = request;
  const about = { total: sequences.length, projectPath: film };
  const style = await withoutComposers(studio, request.globalStylePrompt);
  const pieces: Piece[] = [];
  let current = 0;
  for (const sequence of sequences) {
    const { id: sequenceId, name: sequenceName } = sequence;
    tell({ ...about, phase: "scoring", current: current + 1, sequenceName });
    try {
      const piece = await scoreSequence(studio, folder, { ...request, globalStylePrompt: style }, sequence);
      noteInOrder({ file: piece.audioPath });
      pieces.push(piece);
      current += 1;
      tell({ ...about, phase: "clip_ready", current, sequenceName, sequenceId, compositionType, ...piece });
    } catch (error) {
      console.error(`[soundtrack] Failed for ${sequenceName}:`, messageOf(error));
      noteInOrder({ setback: messageOf(error) });
      current += 1;
      tell({ ...about, phase: "clip_error", current, sequenceName, sequenceId, error: messageOf(error) });
    }
  }
  tell({ ...about, phase: "done", current });
  return { completedCount: current, pieces };
}

type Piece = OrderKinds["score"]["answer"]["pieces"][number];

async function scoreSequence(
  studio: Studio,
  folder: string,
  { globalStylePrompt: style, sceneContexts = [], compositionType, ...how }: SoundtrackRequest,
  { id, name, sceneId, duration }: SoundtrackSequence,
): Promise<Piece> {
  const isEffect = compositionType === "sfx";
  const wanted = Math.max(10, Math.round(duration || 45));
  const seconds = Math.min(wanted, isEffect ? longestSoundEffect : longestMusic);
  const scene = sceneId === undefined ? undefined : sceneContexts.find((each) => each.sceneId === sceneId);
  const brief = await musicBrief(studio, { style, heading: scene?.heading ?? name, seconds, name });
  const file = path.join(folder, `score_${pathSegment(id)}_${uniqueTime(studio.clock.now())}.mp3`);
  const audioPath = isEffect
    ? await generateSoundEffect(studio, brief, seconds, file, how.looping)
    : await generateMusic(studio, brief, seconds, file, how.forceInstrumental);
  return { audioPath, durationSeconds: seconds };
}
