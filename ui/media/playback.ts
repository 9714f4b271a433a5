import { createStore, type StoreApi } from "zustand/vanilla";
import { framesPerSecond } from "../../common/edit/frames.ts";
import { type ShuttleKey, shuttled } from "./shuttle.ts";

/** A video that plays, and what can be done with it. */
export interface Playback {
  /** Seconds. It changes with every picture: only small things on the screen should follow it. */
  time: number;
  /** Seconds; 0 until the file has told it. */
  duration: number;
  isPlaying: boolean;
  /** 1 as it was filmed; below 0 it runs backwards. */
  speed: number;
  /** From 0 to 1. */
  volume: number;
  isMuted: boolean;
  /** There while a `Player` shows it: for `frameOf`. */
  video: HTMLVideoElement | null;

  play(): void;
  pause(): void;
  toggle(): void;
  seek(seconds: number): void;
  /** Stops, and goes so many frames on or, below 0, back. */
  step(frames: number): void;
  shuttle(key: ShuttleKey): void;
  /** While a hand holds the scrub bar the film waits; it goes on when it is let go. */
  hold(isHeld: boolean): void;
  setVolume(volume: number): void;
  setMuted(isMuted: boolean): void;
  /** The `ref` of the video element. */
  attach(video: HTMLVideoElement): () => void;
}

export type PlaybackStore = StoreApi<Playback>;

/** Media elements refuse to run faster. */
const fastest = 16;

/** Keep one with `useState(createPlayback)` where a room wants to steer its `Player`, or to know what it does. */
export function createPlayback(): PlaybackStore {
  /** Ends a run that the element can't do by itself. */
  let endRun: (() => void) | undefined;
  let isHeld = false;
  let wanted: number | undefined;

  return createStore<Playback>()((set, get) => {
    const within = (seconds: number) => Math.min(Math.max(seconds, 0), get().duration);

    /** One picture after the other: a new seek would throw away the one that is on its way. */
    function show(seconds: number): void {
      const time = within(seconds);
      set({ time });
      const { video } = get();
      if (!video) return;
      wanted = video.seeking ? time : undefined;
      if (wanted === undefined) video.currentTime = time;
    }

    function stopRun(): void {
      endRun?.();
      endRun = undefined;
    }

    /** Backwards, and faster than the element can, the pictures are sought one by one. */
    function run(speed: number): void {
      const { time: from } = get();
      const began = performance.now();
      let frame = requestAnimationFrame(function next(now) {
        const time = from + ((now - began) / 1000) * speed;
        show(time);
        if (speed < 0 ? time > 0 : time < get().duration) {
          frame = requestAnimationFrame(next);
        } else {
          endRun = undefined;
          set({ speed: 1, isPlaying: false });
        }
      });
      endRun = () => cancelAnimationFrame(frame);
    }

    function go(speed: number): void {
      const { video } = get();
      stopRun();
      set({ speed });
      if (!video) return;
      if (speed > 0 && speed <= fastest) {
        video.playbackRate = speed;
        // Refused playback simply stays paused.
        video.play().catch(() => {});
      } else {
        video.pause();
        set({ isPlaying: speed > 0 });
        run(speed);
      }
    }

    function pause(): void {
      stopRun();
      get().video?.pause();
      set({ speed: 1, isPlaying: false });
    }

    return {
      time: 0,
      duration: 0,
      isPlaying: false,
      speed: 1,
      volume: 1,
      isMuted: false,
      video: null,

      play: () => go(1),
      pause,
      toggle: () => (get().isPlaying ? pause() : go(1)),
      seek(seconds) {
        const { speed } = get();
        show(seconds);
        if (endRun) go(speed);
      },
      step(frames) {
        pause();
        const frame = Math.floor(get().time * framesPerSecond + 0.01) + frames;
        // A little into the frame: at its very edge the element may still show the one before.
        show(frame / framesPerSecond + 0.001);
      },
      shuttle(key) {
        if (key === "k") pause();
        else go(shuttled(get().speed, key));
      },
      hold(isNowHeld) {
        const { video, isPlaying, speed } = get();
        isHeld = isNowHeld;
        if (isHeld) {
          stopRun();
          video?.pause();
        } else if (isPlaying || speed < 0) {
          go(speed);
        }
      },
      setVolume(volume) {
        set({ volume });
        if (get().video) get().video!.volume = volume;
      },
      setMuted(isMuted) {
        set({ isMuted });
        if (get().video) get().video!.muted = isMuted;
      },

      attach(video) {
        const { volume, isMuted } = get();
        Object.assign(video, { volume, muted: isMuted });
        wanted = undefined;
        set({ video, time: 0, duration: 0 });
        const followsElement = () => !endRun && !isHeld && !video.seeking && wanted === undefined;
        const noteTime = () => followsElement() && set({ time: video.currentTime });
        const whenever: Partial<Record<keyof HTMLVideoElementEventMap, () => void>> = {
          emptied: () => {
            stopRun();
            wanted = undefined;
            set({ time: 0, duration: 0, isPlaying: false, speed: 1 });
          },
          // Of a browser's own recording the player finds it out.
          durationchange: () => Number.isFinite(video.duration) && set({ duration: video.duration }),
          play: () => set({ isPlaying: true }),
          pause: () => !endRun && !isHeld && set({ isPlaying: false, speed: 1 }),
          timeupdate: noteTime,
          error: pause,
          seeked: () => {
            if (wanted === undefined) return void noteTime();
            video.currentTime = wanted;
            wanted = undefined;
          },
        };
        const listening = new AbortController();
        for (const [name, hear] of Object.entries(whenever)) {
          video.addEventListener(name, hear, { signal: listening.signal });
        }
        let picture = video.requestVideoFrameCallback(function next() {
          noteTime();
          picture = video.requestVideoFrameCallback(next);
        });
        return () => {
          stopRun();
          video.cancelVideoFrameCallback(picture);
          listening.abort();
          set({ video: null, isPlaying: false, speed: 1 });
        };
      },
    };
  });
}
