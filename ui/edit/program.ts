import { frameSeen, framesPerSecond, nearestFrame } from "../../common/edit/frames.ts";
import { lengthOfCut, type PlayedCut, playedCut } from "../../common/edit/played-cut.ts";
import { useKeys } from "../kit/keys.ts";
import { createCutSound } from "../media/cut-sound.ts";
import { playerKeys } from "../media/player.tsx";
import { shuttled } from "../media/shuttle.ts";
import type { TransportProps } from "../media/transport.tsx";
import { useComposeStore } from "../stores/compose.ts";
import { createStore } from "../stores/create-store.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { useProjectStore } from "../stores/project.ts";
import { useTakesStore } from "../stores/takes.ts";
import { fileOfClip } from "../stores/timeline/clip-file.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** The cut on show, and how it plays. Its time is the playhead of the timeline store, which follows what is heard: who
 *  shows pictures follows the playhead. Whoever else moves it need not ask: the film plays on from there. */
export interface Program extends Omit<TransportProps, "time" | "marks" | "onClearMarks" | "disabled"> {
  pause(): void;
  /** What is seen and heard. While something is dragged it changes only at the end, unless the film plays. */
  cut: PlayedCut;
  /** The scrub bar is being dragged: the film stands still. */
  isHeld: boolean;
  /** While a room shows the cut. Leaving the room ends it, and the next one begins at normal speed and full volume. */
  enter(): () => void;
}

export function createProgram(openSound = createCutSound) {
  return createStore<Program>((set, get) => {
    let sound: ReturnType<typeof createCutSound> | undefined;
    let frame: number | undefined;
    /** Where the film itself has put the playhead. */
    let shown = 0;
    let made: readonly unknown[] = [];
    let madeAt = 0;
    let sequenceId: string | null = null;

    const playhead = () => useTimelineStore.getState().playheadPosition;

    function show(seconds: number): void {
      shown = Math.max(0, seconds);
      useTimelineStore.getState().setPlayheadPosition(shown);
    }

    function rest(): void {
      if (frame !== undefined) cancelAnimationFrame(frame);
      frame = undefined;
      sound?.stop();
    }

    /** The playhead rests where the picture begins that is seen: there one cuts and lays clips. */
    function pause(): void {
      if (frame !== undefined) show(frameSeen(playhead()));
      rest();
      set({ isPlaying: false, speed: 1 });
    }

    function go(speed: number): void {
      rest();
      set({ speed, isPlaying: speed > 0 });
      if (get().isHeld) return;
      shown = playhead();
      const clock = speed === 1 ? soundFrom(shown) : clockFrom(shown, speed);
      frame = requestAnimationFrame(function next() {
        const { duration } = get();
        const time = clock();
        const isOver = speed < 0 ? time <= 0 : duration > 0 && time >= duration;
        // First: what hears of the new time may begin something else.
        frame = isOver ? undefined : requestAnimationFrame(next);
        show(isOver && speed > 0 ? duration : time);
        if (isOver) pause();
      });
    }

    function soundFrom(from: number): () => number {
      if (!sound) {
        sound = openSound();
        sound.setVolume(get().volume);
        sound.setSounds(get().cut.sounds);
      }
      void sound.play(from);
      return sound.time;
    }

    function follow(): void {
      const { activeSequenceId, playheadPosition, gestureStart, getActiveSequence } =
        useTimelineStore.getState();
      if (activeSequenceId !== sequenceId) {
        sequenceId = activeSequenceId;
        pause();
      } else if (frame !== undefined && playheadPosition !== shown) {
        go(get().speed);
      }
      // While it plays a drag is heard, but not each of its steps: to work out the cut of a feature takes a moment.
      if (gestureStart && (frame === undefined || performance.now() - madeAt < 150)) return;
      const { videos, audios } = useImportedMediaStore.getState();
      const { musicTakes, sfxTakes } = useComposeStore.getState();
      const sequence = getActiveSequence();
      const source = [sequence, useTakesStore.getState().takes, videos, audios, musicTakes, sfxTakes];
      if (source.every((part, index) => part === made[index])) return;
      made = source;
      madeAt = performance.now();
      const cut = sequence ? playedCut(sequence, fileOfClip) : nothing;
      set({ cut, duration: lengthOfCut(cut) });
      sound?.setSounds(cut.sounds);
    }

    return {
      cut: nothing,
      duration: 0,
      isPlaying: false,
      speed: 1,
      volume: 1,
      isHeld: false,

      pause,
      toggle: () => (get().isPlaying ? pause() : go(1)),
      seek: (seconds) =>
        useTimelineStore.getState().setPlayheadPosition(nearestFrame(Math.min(seconds, get().duration))),
      step(frames) {
        pause();
        get().seek(frameSeen(playhead()) + frames / framesPerSecond);
      },
      shuttle: (key) => (key === "k" ? pause() : go(shuttled(get().speed, key))),
      hold(isHeld) {
        set({ isHeld });
        const { isPlaying, speed } = get();
        if (isHeld) rest();
        else if (isPlaying || speed < 0) go(speed);
      },
      setVolume(volume) {
        set({ volume });
        sound?.setVolume(volume);
      },

      enter() {
        follow();
        const stores = [useTimelineStore, useTakesStore, useImportedMediaStore, useComposeStore];
        const stops = stores.map((store) => store.subscribe(follow));
        return () => {
          for (const stop of stops) stop();
          pause();
          sound?.close();
          sound = undefined;
          set({ volume: 1 });
        };
      },
    };
  });
}

const nothing: PlayedCut = { clips: [], sounds: [] };

export const useProgram = createProgram();

/** The keys of the monitor that shows the cut. In COMPOSE they rest: there one types and listens. */
export function useProgramKeys(): void {
  const isCutting = useProjectStore((state) => state.appMode === "edit");
  const { pause, seek } = useProgram.getState();
  const jump = (seconds: number) => () => seek(useTimelineStore.getState().playheadPosition + seconds);
  const stopAt = (place: () => number) => () => {
    pause();
    seek(place());
  };
  useKeys(
    isCutting
      ? {
          ...playerKeys(useProgram),
          "shift+arrowleft": jump(-5),
          "shift+arrowright": jump(5),
          home: stopAt(() => 0),
          end: stopAt(() => useProgram.getState().duration),
        }
      : {},
  );
}

/** Seconds since now, so many times as fast. */
function clockFrom(from: number, speed: number): () => number {
  const began = performance.now();
  return () => from + ((performance.now() - began) / 1000) * speed;
}
