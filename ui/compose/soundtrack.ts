import type { SoundtrackProgressEvent, SoundtrackSequence } from "../../bridge/contracts/compose.ts";
import type { Sequence } from "../../common/edit/timeline.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { messageOf } from "../../common/result.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { runAutosave } from "../film/autosave.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { useComposeStore } from "../stores/compose.ts";
import { createStore } from "../stores/create-store.ts";
import { idOfFilmAt, ifSameProject, projectToken } from "../stores/film.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { buildComposePrompt } from "./compose-take.ts";
import { lengthOfSequence } from "./scored-scenes.ts";

/** Sequences that got no music in the last run. */
export const useUnscored = createStore<{ sequences: { id: string; name: string; error: string }[] }>(() => ({
  sequences: [],
}));

/** All but the Master, which is made of them. */
export function scoreableSequences(): SoundtrackSequence[] {
  return useTimelineStore
    .getState()
    .sequences.filter((sequence) => !sequence.isMaster)
    .map((sequence) => ({
      id: sequence.id,
      name: sequence.name,
      sceneId: sequence.sceneId,
      duration: lengthOfSequence(sequence),
    }));
}

/** Scores every sequence, or only some: the others are paid for. */
export async function createSoundtrack(only?: readonly string[]): Promise<void> {
  const store = useComposeStore.getState();
  store.setShowSoundtrackConfirm(false);
  if (store.isScoringInProgress) return;
  const sequences = scoreableSequences().filter(({ id }) => !only || only.includes(id));
  useUnscored.setState({ sequences: [] });
  store.setComposeError(null);
  store.setIsScoringInProgress(true);
  store.setScoringProgress({ current: 0, total: sequences.length, sequenceName: "" });
  const film = projectToken();
  const { compositionType } = store.settings;
  try {
    const answer = await bridge()!.composeSoundtrack({
      sequences,
      globalStylePrompt: buildComposePrompt({ forFilm: true }),
      sceneContexts: useProductionStore.getState().scenes.map((scene) => ({
        sceneId: scene.number,
        heading:
          `${scene.intExt ?? ""} ${scene.location ?? ""}${scene.timeOfDay ? ` (${scene.timeOfDay})` : ""}`.trim(),
      })),
      compositionType,
      forceInstrumental: compositionType === "score",
      looping: compositionType === "sfx" && store.sfxLoop,
    });
    if (!answer.success) throw new Error(answer.error);
  } catch (error) {
    console.error("[CreateSoundtrack] Error:", messageOf(error));
    ifSameProject(film, () => useComposeStore.getState().setComposeError(messageOf(error)));
    endScoring();
  }
}

/** Hears of every soundtrack as long as the window is open, also of one that was begun before it was loaded anew. */
export function followSoundtracks(): () => void {
  return onStudioEvent("soundtrack:progress", (event) => {
    const { setIsScoringInProgress, setScoringProgress } = useComposeStore.getState();
    if (event.phase === "done") return endScoring();
    const { current, total, sequenceName } = event;
    setIsScoringInProgress(true);
    setScoringProgress({ current, total, sequenceName });
    const film = event.projectPath ? idOfFilmAt(event.projectPath) : projectToken();
    if (event.phase === "clip_ready") {
      void inItsFilm(film, () => {
        layPiece(event);
        void runAutosave("paid-sound");
      });
    }
    if (event.phase === "clip_error") {
      const { sequenceId: id, error } = event;
      ifSameProject(film, () =>
        useUnscored.setState(({ sequences }) => ({
          sequences: [...sequences, { id, name: sequenceName, error }],
        })),
      );
    }
  });
}

function endScoring(): void {
  const { setIsScoringInProgress, setScoringProgress } = useComposeStore.getState();
  setIsScoringInProgress(false);
  setScoringProgress(null);
}

type FinishedPiece = Extract<SoundtrackProgressEvent, { phase: "clip_ready" }>;

/** The piece takes the place of the sequence's earlier one, and ends with it. Among the takes it outlives both. */
function layPiece({
  sequenceId,
  sequenceName,
  audioPath,
  durationSeconds,
  compositionType,
}: FinishedPiece): void {
  const name = `Score · ${sequenceName}`;
  const { settings, addMusicTake } = useComposeStore.getState();
  const { sequences, removeClip, addClipToSequence } = useTimelineStore.getState();
  const sequence = sequences.find(({ id }) => id === sequenceId);
  addMusicTake({
    id: `music-take-${uniqueTime()}`,
    type: compositionType,
    mood: compositionType === "sfx" ? settings.selectedSfxCategories : settings.selectedMoods,
    genre: compositionType === "sfx" ? [] : settings.selectedGenres,
    duration: durationSeconds,
    aiDescription: name,
    audioPath,
    rating: null,
    createdAt: new Date(),
    sceneNumbers: sequence?.sceneId === undefined ? [] : [sequence.sceneId],
  });
  if (!sequence || holdsMusic(sequence)) return;
  const seconds = Math.min(durationSeconds, lengthOfPictures(sequenceId) || durationSeconds);
  for (const clip of sequence.tracks.flatMap((track) => track.clips)) {
    if (isPieceOf(sequenceId, clip.sourceId)) removeClip(clip.id);
  }
  addClipToSequence(sequenceId, "a2", {
    sourceType: "audio",
    sourceId: audioPath,
    timelineIn: 0,
    timelineOut: seconds,
    sourceIn: 0,
    sourceOut: seconds,
    volume: 80,
    fadeIn: 1,
    fadeOut: 2,
    name,
    isDisabled: false,
  });
}

/** Nothing new lies on a locked A2, and a locked piece isn't replaced: else two would play at once. */
function holdsMusic({ id: sequenceId, tracks }: Sequence): boolean {
  return tracks.some(
    ({ id, isLocked, clips }) =>
      isLocked && (id === "a2" || clips.some(({ sourceId }) => isPieceOf(sequenceId, sourceId))),
  );
}

/** Without the piece itself: an earlier one must not say how long the film is. */
function lengthOfPictures(sequenceId: string): number {
  const sequence = useTimelineStore.getState().sequences.find(({ id }) => id === sequenceId);
  const clips = (sequence?.tracks ?? []).flatMap((track) => track.clips);
  return Math.max(
    0,
    ...clips.filter((clip) => !isPieceOf(sequenceId, clip.sourceId)).map((clip) => clip.timelineOut),
  );
}

function isPieceOf(sequenceId: string, sourceId: string): boolean {
  return sourceId.split(/[/\\]/).at(-1)!.startsWith(`score_${sequenceId}_`);
}
