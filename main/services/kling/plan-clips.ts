import type { LongFormPlan, PlannedChunk, PlannedShot } from "../../../common/plans.ts";
import { cuesIn, readCue, withCuesAs } from "../../../common/spoken-lines.ts";
import { secondsOf, spreadOverClips } from "./fit-shots.ts";
import { orderedSeconds } from "./limits.ts";
import type { KlingModel } from "./requests.ts";

/** One clip of a scene as it is ordered. All times are in seconds, and count from the start of the take. */
export interface PlannedClip {
  chunk: PlannedChunk;
  /** A chunk's storyboard picture is for the first of its clips. */
  isFirstOfChunk: boolean;
  startsAt: number;
  seconds: number;
  shots: TimedShot[];
}

export interface TimedShot extends PlannedShot {
  startsAt: number;
}

export interface ClipOptions {
  /** With everybody in the picture. */
  opensWide?: boolean;
  model?: KlingModel;
}

/** A chunk that is too long, says too much or shows too many faces for one clip takes several. */
export function planClips(
  { chunks }: Pick<LongFormPlan, "chunks">,
  { opensWide = true, model }: ClipOptions,
): PlannedClip[] {
  let startsAt = 0;
  return chunks.flatMap((chunk, index) => {
    const shots = index === 0 && opensWide ? withEstablishingShot(chunk.shots) : chunk.shots;
    return spreadOverClips(shots, model).map((shots, part) => {
      const planned = secondsOf(shots, model);
      const seconds = orderedSeconds(planned, model);
      const clip = {
        ...{ chunk, isFirstOfChunk: part === 0, startsAt, seconds },
        shots: shots.map((shot, i) => ({
          ...shot,
          startsAt: startsAt + (secondsOf(shots.slice(0, i), model) * seconds) / planned,
        })),
      };
      startsAt += seconds;
      return clip;
    });
  });
}

function withEstablishingShot([first, ...others]: PlannedShot[]): PlannedShot[] {
  if (!first) return [];
  return [{ ...first, prompt: `${establishing}${first.prompt}` }, ...others];
}

/** How the first shot of a scene may begin. */
export const establishing = "Wide establishing shot. All characters visible in frame. ";

/** Whether somebody is seen speaking. */
export function showsSpeaker({ shots }: Pick<PlannedClip, "shots">): boolean {
  return shots.some(({ prompt }) => cuesIn(prompt).some(isSeen));
}

/** What is told by nobody in the picture would be told twice, by the model and over it, or mouthed by somebody else. */
export function withoutUnseenSpeech<Shot extends { prompt: string }>(shot: Shot): Shot {
  return { ...shot, prompt: withCuesAs(shot.prompt, (cue) => (isSeen(cue) ? cue : "")) };
}

function isSeen(cue: string): boolean {
  return readCue(cue).speaker !== null;
}
