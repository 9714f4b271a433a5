/*
 * Orders one piece of music for each sequence and lays what comes back under its picture.
 * createSoundtrack measures the sequences and places an order for each; takeInScore gets an order
 * with its answer, keeps the piece among the takes and puts it on A2 in place of the earlier one.
 * A piece is tied to its sequence by its file name alone, which begins with the sequence's id: by
 * that name earlier pieces are found, left out of the measuring and lifted. whyUnscored puts the
 * failed orders into words.
 */
import type { SoundtrackSequence } from "../../bridge/contracts/compose.ts";
import type { NewClip, Sequence } from "../../common/edit/timeline.ts";
import { newId } from "../../common/identifiers.ts";
import type { OrderKinds } from "../../common/orders.ts";
import { firstOf } from "../../common/words.ts";
import { bridge } from "../bridge.ts";
import { withDate } from "../film/cut-in-stores.ts";
import type { TakeIn } from "../film/follow-orders.ts";
import type { FailedOrder } from "../film/orders.ts";
import { placeOrder } from "../film/place-order.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { completeClip, layClip } from "../stores/timeline/placing.ts";
import { liftClips } from "../stores/timeline/rippling.ts";
import { allClips } from "../stores/timeline/sequences.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { buildComposePrompt, newMusicTake, soundAsSet } from "./compose-take.ts";
import { lengthOfSequence, scoredScenes } from "./scored-scenes.ts";

/** All but the Master, which is made of them. */
function scoreableSequences(): SoundtrackSequence[] {
  // The scene that a sequence names itself goes first; only without one is it sought in what the
  // sequence shows. The length is measured without the earlier piece, else a shortened sequence
  // would keep its old length.
  return useTimelineStore
    .getState()
    .sequences.filter((sequence) => !sequence.isMaster)
    .map((sequence) => ({
      id: sequence.id,
      name: sequence.name,
      sceneId: sequence.sceneId ?? onlySceneOf(sequence),
      duration: lengthOfSequence(withoutPiece(sequence)),
    }));
}

/** A sequence that the film-maker began isn't made for a scene, and yet often shows a single one. */
function onlySceneOf(sequence: Sequence): number | undefined {
  const { scenes } = useProductionStore.getState();
  const scored = scoredScenes(scenes, useTakesStore.getState().takes, sequence);
  // With two scenes or none there is no single number to give: takes of scenes 3 and 4 lead to
  // undefined.
  return scored.length === 1 ? scored[0]!.number : undefined;
}

/** Scores every sequence, or only some: the others are paid for. */
export async function createSoundtrack(only?: readonly string[]): Promise<void> {
  const store = useComposeStore.getState();
  store.setShowSoundtrackConfirm(false);
  // A call during a running round ends here, after closing the question, so no sequence is ordered
  // twice.
  if (store.isScoringInProgress) return;
  // Without a list all are scored; an empty list scores none.
  const sequences = scoreableSequences().filter(({ id }) => !only || only.includes(id));
  store.setComposeError(null);
  const { type, ...sound } = soundAsSet();
  // Common to all the requests of this round; each adds its own sequence below.
  const request = {
    ...{ compositionType: type, ...sound },
    globalStylePrompt: buildComposePrompt({ forFilm: true }),
    sceneContexts: useProductionStore.getState().scenes.map((scene) => ({
      sceneId: scene.number,
      heading:
        `${scene.intExt ?? ""} ${scene.location ?? ""}${scene.timeOfDay ? ` (${scene.timeOfDay})` : ""}`.trim(),
    })),
  };
  // The orders are placed together, not one after the other, and each request carries one
  // sequence, so a failure costs only that sequence its music.
  await Promise.all(
    sequences.map((sequence, index) => {
      const { id, name, sceneId, duration } = sequence;
      const sceneNumbers = sceneId === undefined ? [] : [sceneId];
      // The take exists before its music does. Its id travels with the order, and takeInScore
      // knows by it whether the piece has already come in.
      const take = newMusicTake({ aiDescription: `Score · ${name}`, duration, sceneNumbers });
      // Counted among the sequences asked for: if two of five are chosen, they are 1 of 2 and 2 of
      // 2.
      const about = { take, sequence: { id, name }, at: index + 1, of: sequences.length };
      return placeOrder({ kind: "score", place: id, about }, (address) =>
        bridge()!.composeSoundtrack({ ...request, sequences: [sequence] }, address),
      );
    }),
  );
}

/** Often they have all failed for the same reason. */
export function whyUnscored(failed: readonly FailedOrder<"score">[]): string {
  // The groups keep the order in which their reasons first appear, so the sentence follows the
  // order of the failed ones.
  const byReason = Map.groupBy(failed, ({ answer }) => answer.error);
  const reasons = [...byReason].map(([reason, orders]) => {
    const names = orders.map(({ about }) => about.sequence.name);
    return `${firstOf(names, 3)} (${reason})`;
  });
  return `No music for ${reasons.join(", ")}`;
}

/** The piece takes the place of the sequence's earlier one, and ends with it. Among the takes it outlives both. */
export const takeInScore: TakeIn<"score"> = ({ about: { take, sequence }, answer }) => {
  const { musicTakes, addMusicTake } = useComposeStore.getState();
  // A missing or failed answer leaves piece undefined, and nothing is changed.
  const [piece] = answer?.success ? answer.pieces : [];
  // An order that comes in a second time finds its take in the list and adds neither take nor
  // clip.
  if (piece && !musicTakes.some(({ id }) => id === take.id)) {
    const { audioPath, durationSeconds } = piece;
    // The take keeps the full length of the piece; only the clip in the sequence is cut.
    addMusicTake({ ...withDate(take), audioPath, duration: durationSeconds });
    const clipId = newId("clip");
    useTimelineStore
      .getState()
      .receive((each) =>
        each.id === sequence.id ? withPiece(each, take.aiDescription, piece, clipId) : each,
      );
  }
  return { text: "Of the film’s sequences", room: "compose" };
};

function withPiece(
  sequence: Sequence,
  name: string,
  { audioPath, durationSeconds }: OrderKinds["score"]["answer"]["pieces"][number],
  clipId: string,
): Sequence {
  // The sequence stays as it was. The take has been added by then, so the piece isn't lost.
  if (holdsMusic(sequence)) return sequence;
  const without = withoutPiece(sequence);
  // A piece of 20 seconds in a sequence of 10 plays for 10, one of 6 plays for 6. An empty
  // sequence has length 0, and the piece then keeps its own.
  const seconds = Math.min(durationSeconds, lengthOfSequence(without) || durationSeconds);
  const clip: NewClip = {
    ...{ sourceType: "audio", sourceId: audioPath, name, isDisabled: false },
    ...{ timelineIn: 0, timelineOut: seconds, sourceIn: 0, sourceOut: seconds },
    ...{ volume: 80, fadeIn: 1, fadeOut: 2 },
  };
  return layClip(without, completeClip(clip, "a2", clipId));
}

/** An earlier piece must not say how long the film is. */
function withoutPiece(sequence: Sequence): Sequence {
  // Sought by file and not by track, so a piece that was moved off A2 is found as well.
  const earlier = allClips(sequence).filter(({ sourceId }) => isPieceOf(sequence.id, sourceId));
  return liftClips(
    sequence,
    earlier.map(({ id }) => id),
  );
}

/** Nothing new lies on a locked A2, and a locked piece isn't replaced: else two would play at once. */
function holdsMusic({ id: sequenceId, tracks }: Sequence): boolean {
  // A locked A2 counts even when it is empty; another locked track counts only if a piece of this
  // sequence lies on it.
  return tracks.some(
    ({ id, isLocked, clips }) =>
      isLocked && (id === "a2" || clips.some(({ sourceId }) => isPieceOf(sequenceId, sourceId))),
  );
}

function isPieceOf(sequenceId: string, sourceId: string): boolean {
  // Paths may have either slash. The closing underscore keeps ids apart: "score_s1_" doesn't match
  // a file that begins with "score_s12_".
  return sourceId.split(/[/\\]/).at(-1)!.startsWith(`score_${sequenceId}_`);
}
