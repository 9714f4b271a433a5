/*
 * Builds the store through which the timeline is read and changed, leaving the work on clips and
 * tracks to imported helpers. A change is a function from one sequence to the next; changes to
 * clips, giveFile apart, pass through withClips, which puts them on whole frames, cuts what they
 * cover and refuses them when a lock forbids it. What goes through edit also becomes an undo step,
 * while changeClipsOf and changeClipsOfAll record none. Between beginGesture and endGesture,
 * cutting and recording wait, and the whole drag is settled at the end.
 */
import { nearestFrame } from "../../common/edit/frames.ts";
import type { Clip, Marker, NewClip, Sequence, Track, TransitionType } from "../../common/edit/timeline.ts";
import { newId, randomTail, uniqueTime } from "../../common/identifiers.ts";
import type { SceneRecord } from "../../common/production.ts";
import { takeOver } from "../../common/records.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { createStore } from "./create-store.ts";
import { assembleScenes } from "./timeline/assembly.ts";
import { copyClips, pasteClips } from "./timeline/clipboard.ts";
import { cutCovered } from "./timeline/covering.ts";
import { bladeAll, bladeClip } from "./timeline/cutting.ts";
import { endingWithOthers } from "./timeline/flash.ts";
import { type History, recordStep, stepBack, stepForward } from "./timeline/history.ts";
import { linkClips, unlinkClip } from "./timeline/linking.ts";
import { lockAgainst, lockOf } from "./timeline/locks.ts";
import { newSequence } from "./timeline/new-sequence.ts";
import { completeClip, layClip, moveClip, nudgeClips, placeClip, updateClip } from "./timeline/placing.ts";
import { insertClip, liftClips, rippleDelete } from "./timeline/rippling.ts";
import {
  allClips,
  changeClips,
  changeSequences,
  changeTracks,
  isAsBefore,
  sequenceToShow,
} from "./timeline/sequences.ts";
import { markedSourceClip } from "./timeline/source-clip.ts";
import { addTrack, removeTrack } from "./timeline/tracks.ts";
import { onWholeFrames } from "./timeline/whole-frames.ts";

/** The Edit tab's timeline. Each film starts from one empty Master sequence. */
export interface TimelineStore extends History {
  activeSequenceId: string | null;
  playheadPosition: number;
  /** Pixels for each second. */
  zoom: number;
  snapEnabled: boolean;
  /**
   * Once true, initializeSequencesFromScenes does nothing more until clearTimeline sets it back to
   * false.
   */
  hasAutoAssembled: boolean;
  activeTool: TimelineTool;
  selectedClipIds: readonly string[];
  /** The lock that forbade the last thing that somebody tried: anew each time, for it lights up then. */
  litLock: { trackId: string } | null;
  clipboard: readonly Clip[];
  /** In order of time, shared by all sequences. */
  markers: readonly Marker[];

  /** Starts again from one empty Master; zoom, tool and snapping stay as the film-maker set them. */
  clearTimeline(): void;
  createSequence(name: string, isMaster?: boolean, sceneId?: number): string;
  deleteSequence(id: string): void;
  renameSequence(id: string, name: string): void;
  setActiveSequence(id: string): void;
  getActiveSequence(): Sequence | undefined;
  ensureMasterTimeline(): string;
  /** Lays out each scene's best take in a sequence of its own, once for each film. */
  initializeSequencesFromScenes(scenes: readonly SceneRecord[], takes: readonly TakeRecord[]): boolean;

  setPlayheadPosition(seconds: number): void;
  setZoom(zoom: number): void;
  toggleSnap(): void;
  setActiveTool(tool: TimelineTool): void;

  selectClip(clipId: string, additive?: boolean): void;
  /** Without what is locked. */
  selectAllClips(): void;
  clearSelection(): void;
  lightLock(trackId: string): void;

  /** Adds the sound of a take or an imported video as well, on the audio track below. */
  addClipToTrack(trackId: string, clip: NewClip): string;
  addClipToSequence(sequenceId: string, trackId: string, clip: NewClip): string;
  /**
   * Records no undo step, nor do updateClip, setClipTransition and the two methods that add a
   * clip; call saveToHistory first where undo should take them back.
   */
  removeClip(clipId: string): void;
  updateClip(clipId: string, patch: Partial<Omit<Clip, "id">>): void;
  setClipTransition(clipId: string, type: TransitionType | null, duration?: number): void;
  /** For what was ordered and has come: undo takes back what somebody did, and leaves this where it is. */
  receive(change: (sequence: Sequence) => Sequence): void;
  /** A sound that clips knew by its id while it was being made has its file now. */
  giveFile(soundId: string, filePath: string): void;

  moveClip(clipId: string, start: number, trackId?: string): void;
  nudgeSelectedClips(frames: number): void;
  bladeClip(clipId: string, time: number): void;
  bladeAtPlayhead(): void;
  deleteSelectedClips(ripple?: boolean): void;
  copySelectedClips(): void;
  cutSelectedClips(): void;
  pasteClipsAtPlayhead(): void;
  insertClipAtPlayhead(): void;
  overwriteClipAtPlayhead(): void;
  linkAudioVideo(videoClipId: string, audioClipId: string): void;
  unlinkAudio(clipId: string): void;
  detachAudio(clipId: string): void;

  toggleTrackMute(trackId: string): void;
  toggleTrackSolo(trackId: string): void;
  toggleTrackLock(trackId: string): void;
  toggleTrackVisibility(trackId: string): void;
  setTrackVolume(trackId: string, volume: number): void;
  addVideoTrack(): void;
  addAudioTrack(): void;
  removeVideoTrack(trackId: string): void;
  removeAudioTrack(trackId: string): void;

  getEditPoints(): number[];
  jumpToEditPoint(direction: "next" | "prev"): void;
  getLastClipEndTime(): number;
  addMarker(time: number, label?: string): void;
  removeMarker(id: string): void;
  jumpToNextMarker(): void;
  jumpToPrevMarker(): void;

  undo(): void;
  redo(): void;
  /** Makes the present state one that undo returns to, before a change that records none by itself. */
  saveToHistory(): void;
  /** From here to `endGesture` everything is one undo step, however often a clip is moved. */
  beginGesture(): void;
  endGesture(): void;
  /** Puts everything back to where the gesture began. */
  cancelGesture(): void;
}

export type TimelineTool = "select" | "blade" | "trim";

/** Markers closer to the playhead than this count as under it. */
const markerReach = 0.02;

export const useTimelineStore = createStore<TimelineStore>((set, get) => {
  type Change = (sequence: Sequence) => Sequence;

  // Goes past withClips: no rounding to frames, no lock check and no undo step. It serves names,
  // added tracks and track settings, so that a locked track can still be unlocked or muted.
  const changeEvery = (change: Change) =>
    set(({ sequences }) => ({ sequences: changeSequences(sequences, change) }));

  const changeOne = (id: string | null, change: Change) =>
    changeEvery((sequence) => (sequence.id === id ? change(sequence) : sequence));

  // Looks through every sequence and not just the active one, so a track id that several sequences
  // use is changed in each of them. The change names only the fields that differ; the others are
  // kept.
  const changeTrack = (trackId: string, change: (track: Track) => Partial<Track>) =>
    changeEvery((sequence) =>
      changeTracks(sequence, (track) => (track.id === trackId ? { ...track, ...change(track) } : track)),
    );

  /** While clips are dragged they only lie on top of others, which are cut when the drag ends. A change that would touch
   *  a locked track is not made at all, and the lock lights up. */
  const withClips = (state: History, change: Change): Partial<TimelineStore> => {
    // The order matters: times are put on whole frames first, so that the cut is measured on the
    // times the clips end up with.
    const sequences = changeSequences(state.sequences, (sequence) => {
      const next = change(sequence);
      // A sequence handed back as it came is neither rounded nor cut. Changes aimed at one
      // sequence rely on this to leave the others alone, and the search for a real change in edit
      // goes by identity.
      if (next === sequence) return sequence;
      const whole = onWholeFrames(next);
      return state.gestureStart ? whole : cutCovered(whole);
    });
    // The lock check compares the state before with the finished result, so clips that were only
    // cut because something landed on them count too. One forbidden touch drops the change for all
    // sequences, and the result then has litLock but no sequences, which callers must allow for.
    const trackId = lockAgainst(state.sequences, sequences);
    return trackId ? { litLock: { trackId } } : { sequences };
  };

  /** Also in the states that undo and redo go back to. */
  const changeEveryState = (change: (sequences: readonly Sequence[]) => readonly Sequence[]) =>
    set(({ sequences, history, gestureStart }) => ({
      sequences: change(sequences),
      history: takeOver(history, history.map(change)),
      gestureStart: gestureStart && change(gestureStart),
    }));

  const changeClipsOfAll = (change: Change) => set((state) => withClips(state, change));

  // An id that matches no sequence, null included, changes nothing.
  const changeClipsOf = (id: string | null, change: Change) =>
    changeClipsOfAll((sequence) => (sequence.id === id ? change(sequence) : sequence));

  /** Changes the active sequence as one step that undo takes back. A change that alters nothing is no step. */
  const edit = (change: Change, selection = get().selectedClipIds) =>
    set((state) => {
      // The active sequence is picked from the state inside set, and the others are returned
      // untouched.
      const { sequences, litLock } = withClips(state, (sequence) =>
        sequence.id === state.activeSequenceId ? change(sequence) : sequence,
      );
      // After a refusal only the lock lights up; sequences, history and selection stay, even when
      // a new selection was passed in.
      if (!sequences) return { litLock };
      // During a gesture no step is recorded here, since endGesture records one for the whole
      // drag.
      const isStep = sequences !== state.sequences && !state.gestureStart;
      // What is recorded is the state before the change, which is where undo must lead. Spreading
      // false adds nothing, so without a step the history is left out of the update.
      return { sequences, ...(isStep && recordStep(state, state.sequences)), selectedClipIds: selection };
    });

  const goTo = (step: ReturnType<typeof stepBack>) => {
    if (!step) return;
    // The state returned to may lack the sequence now on show, so the one to show is chosen again
    // from that state. The selection is emptied as well, since its ids may name clips that are not
    // there.
    const activeSequenceId = sequenceToShow(step.sequences, get().activeSequenceId);
    set({ ...step, activeSequenceId, selectedClipIds: [] });
  };

  const select = (clipIds: readonly string[]) =>
    set(({ selectedClipIds }) => ({ selectedClipIds: takeOver(selectedClipIds, clipIds) }));

  const jumpTo = (time: number | undefined) => {
    if (time !== undefined) set({ playheadPosition: time });
  };

  // Needs an active sequence. It is used only to filter clipsOnShow, which is empty when there is
  // none, so the assertion is never reached without one.
  const isFree = (clip: Clip) => !lockOf(get().getActiveSequence()!, clip);

  const clipsOnShow = () => {
    const sequence = get().getActiveSequence();
    return sequence ? allClips(sequence) : [];
  };

  return {
    ...emptyTimeline(),
    zoom: 50,
    snapEnabled: true,
    activeTool: "select",

    clearTimeline: () => set(emptyTimeline()),

    createSequence: (name, isMaster, sceneId) => {
      const sequence = newSequence(name, isMaster, sceneId);
      // The new sequence comes on show only if none is active; otherwise the film-maker stays
      // where they are.
      set((state) => ({
        sequences: [...state.sequences, sequence],
        activeSequenceId: state.activeSequenceId ?? sequence.id,
      }));
      return sequence.id;
    },

    deleteSequence: (id) => {
      if (get().sequences.some((sequence) => sequence.id === id && sequence.isMaster)) {
        console.warn("Cannot delete Master Timeline");
        return;
      }
      set((state) => {
        const sequences = state.sequences.filter((sequence) => sequence.id !== id);
        return { sequences, activeSequenceId: sequenceToShow(sequences, state.activeSequenceId) };
      });
    },

    renameSequence: (id, name) => changeOne(id, (sequence) => ({ ...sequence, name })),

    setActiveSequence: (id) => {
      if (get().sequences.some((sequence) => sequence.id === id)) {
        set({ activeSequenceId: id, playheadPosition: 0 });
      }
    },

    getActiveSequence: () => {
      const { sequences, activeSequenceId } = get();
      return sequences.find((sequence) => sequence.id === activeSequenceId);
    },

    ensureMasterTimeline: () =>
      get().sequences.find((sequence) => sequence.isMaster)?.id ?? get().createSequence("Master", true),

    initializeSequencesFromScenes: (scenes, takes) => {
      if (get().hasAutoAssembled) return false;
      // The Master has to exist before the scenes are added, so that it stands ahead of them in
      // the list.
      get().ensureMasterTimeline();
      const assembled = assembleScenes(scenes, takes);
      set(({ sequences }) => ({ sequences: [...sequences, ...assembled], hasAutoAssembled: true }));
      return true;
    },

    setPlayheadPosition: (seconds) => set({ playheadPosition: Math.max(0, seconds) }),
    // Keeps the zoom from 10 to 200: 5 becomes 10, and 500 becomes 200.
    setZoom: (zoom) => set({ zoom: Math.min(200, Math.max(10, zoom)) }),
    toggleSnap: () => set(({ snapEnabled }) => ({ snapEnabled: !snapEnabled })),
    setActiveTool: (activeTool) => set({ activeTool }),

    // Adding a clip that is already selected keeps it selected once and does not deselect it: a, b
    // plus a stays a, b.
    selectClip: (clipId, additive = false) =>
      select(additive ? [...new Set([...get().selectedClipIds, clipId])] : [clipId]),
    selectAllClips: () =>
      select(
        clipsOnShow()
          .filter(isFree)
          .map(({ id }) => id),
      ),
    clearSelection: () => select([]),
    lightLock: (trackId) => set({ litLock: { trackId } }),

    addClipToTrack: (trackId, clip) => {
      const id = newId("clip");
      // The id is made beforehand so that it can go to placeClip and back to the caller.
      changeClipsOf(get().activeSequenceId, (sequence) => placeClip(sequence, trackId, clip, id));
      return id;
    },
    addClipToSequence: (sequenceId, trackId, clip) => {
      const id = newId("clip");
      changeClipsOf(sequenceId, (sequence) => layClip(sequence, completeClip(clip, trackId, id)));
      return id;
    },
    // Only the clip id is known, so the change is offered to all sequences, not just the one on
    // show.
    removeClip: (clipId) => changeClipsOfAll((sequence) => liftClips(sequence, [clipId])),
    updateClip: (clipId, patch) => changeClipsOfAll((sequence) => updateClip(sequence, clipId, patch)),
    // A type of null passes transitionIn as undefined, while a type without a duration gets 1.
    setClipTransition: (clipId, type, duration = 1) =>
      get().updateClip(clipId, { transitionIn: type ? { type, duration } : undefined }),

    // Each remembered state is put through withClips by itself, with the present gestureStart, so
    // nothing is cut in the middle of a drag. Where a lock refuses, that one state stays as it was
    // and no lock lights up, because nobody tried anything.
    receive: (change) =>
      changeEveryState((sequences) => withClips({ ...get(), sequences }, change).sequences ?? sequences),
    // Does not go through withClips, so a locked track gets its file too. Only audio clips whose
    // sourceId equals the sound's id are changed, in every sequence and every remembered state.
    giveFile: (soundId, sourceId) =>
      changeEveryState((sequences) =>
        changeSequences(sequences, (sequence) =>
          changeClips(sequence, (clip) =>
            clip.sourceType === "audio" && clip.sourceId === soundId ? { ...clip, sourceId } : clip,
          ),
        ),
      ),

    moveClip: (clipId, start, trackId) => edit((sequence) => moveClip(sequence, clipId, start, trackId)),
    nudgeSelectedClips: (frames) =>
      edit((sequence) => nudgeClips(sequence, copyClips(sequence, get().selectedClipIds), frames)),
    // The time is put on a frame before the cut, so that both halves meet on a frame boundary.
    bladeClip: (clipId, time) => edit((sequence) => bladeClip(sequence, clipId, nearestFrame(time))),
    bladeAtPlayhead: () => edit((sequence) => bladeAll(sequence, nearestFrame(get().playheadPosition))),
    deleteSelectedClips: (ripple = false) => {
      const remove = ripple ? rippleDelete : liftClips;
      // The selection empties together with the deletion, in one update; if a lock refuses, the
      // clips stay selected.
      edit((sequence) => remove(sequence, get().selectedClipIds), []);
    },
    copySelectedClips: () => {
      const sequence = get().getActiveSequence();
      const copies = sequence ? copyClips(sequence, get().selectedClipIds) : [];
      // Copying with nothing selected keeps what the clipboard held before.
      if (copies.length > 0) set({ clipboard: copies });
    },
    cutSelectedClips: () => {
      // Copying must come first, because the deletion empties the selection that both of them
      // read.
      get().copySelectedClips();
      get().deleteSelectedClips(true);
    },
    pasteClipsAtPlayhead: () => {
      const sequence = get().getActiveSequence();
      if (!sequence) return;
      // Worked out before edit is called, because the ids of the pasted clips are needed as the
      // new selection. An empty clipboard thus makes no step and leaves the selection alone.
      const pasted = pasteClips(sequence, get().clipboard, nearestFrame(get().playheadPosition));
      if (pasted.clipIds.length > 0) edit(() => pasted.sequence, pasted.clipIds);
    },
    insertClipAtPlayhead: () => {
      const clip = markedSourceClip(get().playheadPosition);
      if (clip) edit((sequence) => insertClip(sequence, "v1", clip));
    },
    overwriteClipAtPlayhead: () => {
      const clip = markedSourceClip(get().playheadPosition);
      if (!clip) return;
      const before =
        get()
          .getActiveSequence()
          ?.tracks.find(({ id }) => id === "v1")?.clips ?? [];
      // Only with snapping on does the clip go through endingWithOthers, which is given the clips
      // of v1 as they lie before the overwrite.
      const laid = get().snapEnabled ? endingWithOthers(clip, before) : clip;
      edit((sequence) => placeClip(sequence, "v1", laid));
    },
    linkAudioVideo: (videoClipId, audioClipId) =>
      edit((sequence) => linkClips(sequence, videoClipId, audioClipId)),
    unlinkAudio: (clipId) => edit((sequence) => unlinkClip(sequence, clipId)),
    detachAudio: (clipId) => get().unlinkAudio(clipId),

    toggleTrackMute: (trackId) => changeTrack(trackId, (track) => ({ isMuted: !track.isMuted })),
    toggleTrackSolo: (trackId) => changeTrack(trackId, (track) => ({ isSoloed: !track.isSoloed })),
    toggleTrackLock: (trackId) => {
      changeTrack(trackId, (track) => ({ isLocked: !track.isLocked }));
      // Read after the toggle, so isFree already sees the new lock. Clips that have just been
      // locked drop out of the selection, and with them any id that is not in the active sequence.
      const free = new Set(
        clipsOnShow()
          .filter(isFree)
          .map(({ id }) => id),
      );
      select(get().selectedClipIds.filter((id) => free.has(id)));
    },
    toggleTrackVisibility: (trackId) =>
      changeTrack(trackId, (track) => ({ isVisible: track.isVisible === false })),
    setTrackVolume: (trackId, volume) => changeTrack(trackId, () => ({ volume })),
    addVideoTrack: () => changeOne(get().activeSequenceId, (sequence) => addTrack(sequence, "video")),
    addAudioTrack: () => changeOne(get().activeSequenceId, (sequence) => addTrack(sequence, "audio")),
    // Removal goes through edit, and so through the lock check and into the undo history; adding a
    // track does neither.
    removeVideoTrack: (trackId) => edit((sequence) => removeTrack(sequence, trackId)),
    removeAudioTrack: (trackId) => edit((sequence) => removeTrack(sequence, trackId)),

    getEditPoints: () => {
      const times = clipsOnShow().flatMap((clip) => [clip.timelineIn, clip.timelineOut]);
      // Zero is always a point, and a time that two clips share appears once: clips from 0 to 4
      // and 4 to 9 give 0, 4, 9. The comparison is numeric because the default sort goes by text
      // and would put 10 before 9.
      return [...new Set([0, ...times])].sort((a, b) => a - b);
    },
    jumpToEditPoint: (direction) => {
      const { playheadPosition, getEditPoints } = get();
      const points = getEditPoints();
      // Points at the playhead itself are passed over: with 0, 4, 9 and the playhead at 4, next
      // gives 9 and prev gives 0. Beyond the last or first point nothing is found, and jumpTo
      // leaves the playhead alone.
      jumpTo(
        direction === "next"
          ? points.find((time) => time > playheadPosition)
          : points.findLast((time) => time < playheadPosition),
      );
    },
    // Zero when there are no clips.
    getLastClipEndTime: () => clipsOnShow().reduce((end, clip) => Math.max(end, clip.timelineOut), 0),

    addMarker: (time, label = "") => {
      // Of two in one place only one is seen, and when it is removed nothing seems to happen.
      if (get().markers.some((marker) => marker.time === time)) return;
      const marker = { id: `marker_${uniqueTime()}_${randomTail(5)}`, time, label, color: "#FFD700" };
      // Sorted again on each addition, since jumping to the nearest marker takes the first or last
      // match in the list.
      set(({ markers }) => ({ markers: [...markers, marker].sort((a, b) => a.time - b.time) }));
    },
    removeMarker: (id) => set(({ markers }) => ({ markers: markers.filter((marker) => marker.id !== id) })),
    jumpToNextMarker: () => {
      const { markers, playheadPosition } = get();
      // With the playhead at 5, a marker at 5.01 is passed over and one at 5.5 is taken. Without
      // the margin, a playhead just short of a marker would move by a hair and seem to stay put.
      jumpTo(markers.find(({ time }) => time > playheadPosition + markerReach)?.time);
    },
    jumpToPrevMarker: () => {
      const { markers, playheadPosition } = get();
      jumpTo(markers.findLast(({ time }) => time < playheadPosition - markerReach)?.time);
    },

    undo: () => goTo(stepBack(get())),
    redo: () => goTo(stepForward(get())),
    saveToHistory: () => set((state) => recordStep(state, state.sequences)),
    // Keeps the very array and no copy, so that endGesture can tell by identity whether anything
    // was changed at all.
    beginGesture: () => set(({ sequences }) => ({ gestureStart: sequences })),
    endGesture: () =>
      set((state) => {
        const { sequences, gestureStart } = state;
        // Without a gesture, or when nothing was touched, only the marker of the gesture is
        // cleared and no undo step arises.
        if (!gestureStart || sequences === gestureStart) return { gestureStart: null };
        // With gestureStart set to null, withClips cuts covered clips again, which it put off
        // during the drag.
        const settled = withClips({ ...state, gestureStart: null }, cutCovered);
        // If a lock forbids the cut, or the clips ended up where they began, the drag is undone in
        // full and not recorded. Spreading settled first keeps the lock lit in the former case.
        if (!settled.sequences || isAsBefore(gestureStart, settled.sequences))
          return { ...settled, sequences: gestureStart, gestureStart: null };
        // The recorded state is the one from before the drag, not the last position along the way,
        // so a single undo goes back past the whole movement.
        return { ...settled, ...recordStep(state, gestureStart), gestureStart: null };
      }),
    cancelGesture: () =>
      set(({ sequences, gestureStart }) => ({ sequences: gestureStart ?? sequences, gestureStart: null })),
  };
});

/**
 * A function and not a constant, so that each clearing gets a Master made anew. Zoom, snapping and
 * tool are left out on purpose: whatever is listed here is reset by clearTimeline.
 */
function emptyTimeline() {
  const master = newSequence("Master", true);
  return {
    sequences: [master],
    activeSequenceId: master.id,
    playheadPosition: 0,
    hasAutoAssembled: false,
    selectedClipIds: [],
    litLock: null,
    clipboard: [],
    markers: [],
    history: [],
    historyIndex: -1,
    gestureStart: null,
  };
}
