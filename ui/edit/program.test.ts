import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { CutSound } from "../media/cut-sound.ts";
import { useTimelineStore } from "../stores/timeline.ts";
import { createProgram } from "./program.ts";

const timeline = useTimelineStore.getState;
const playhead = () => timeline().playheadPosition;

/** Ten seconds of sound, a loudspeaker that the test moves on, and frames that pass when it says so. */
function openProgram() {
  timeline().clearTimeline();
  timeline().addClipToTrack("a2", {
    sourceType: "audio",
    sourceId: "/theme.mp3",
    ...{ timelineIn: 0, timelineOut: 10, sourceIn: 0, sourceOut: 10 },
    name: "Theme",
    isDisabled: false,
  });
  const speaker = { from: null as number | null, heard: 0, sounds: 0 };
  const sound = {
    play: async (from: number) => void Object.assign(speaker, { from, heard: from }),
    stop: () => void Object.assign(speaker, { from: null }),
    time: () => speaker.heard,
    setSounds: (sounds) => void Object.assign(speaker, { sounds: sounds.length }),
    setVolume: () => {},
    close: () => {},
  } satisfies CutSound;
  const program = createProgram(() => sound);
  onTestFinished(program.getState().enter());
  const pass = (ms = 0) => {
    vi.advanceTimersByTime(ms);
    const due = frames.splice(0);
    for (const draw of due) draw(performance.now());
  };
  return { program: program.getState, speaker, pass };
}

let frames: FrameRequestCallback[] = [];

beforeEach(() => {
  frames = [];
  vi.useFakeTimers({ toFake: ["performance"] });
  vi.stubGlobal("requestAnimationFrame", (draw: FrameRequestCallback) => frames.push(draw));
  vi.stubGlobal("cancelAnimationFrame", () => frames.splice(0));
  return () => void [vi.useRealTimers(), vi.unstubAllGlobals()];
});

test("the playhead follows what is heard, also from where somebody puts it, and stops at the end", () => {
  const { program, speaker, pass } = openProgram();
  program().toggle();
  pass();
  expect(playhead()).toBe(0);
  speaker.heard = 2.5;
  pass();
  expect(playhead()).toBe(2.5);

  timeline().setPlayheadPosition(6);
  expect(speaker.from).toBe(6);
  program().hold(true);
  timeline().setPlayheadPosition(7);
  expect(speaker.from).toBeNull();
  program().hold(false);
  expect(speaker.from).toBe(7);

  speaker.heard = 10.01;
  pass();
  expect([playhead(), program().isPlaying, speaker.from]).toEqual([10, false, null]);
});

test("the shuttle runs without sound, J from 1 and L from 2, and K ends it", () => {
  const { program, speaker, pass } = openProgram();
  program().shuttle("l");
  expect([program().speed, speaker.from]).toEqual([2, null]);
  pass(1010);
  expect(playhead()).toBeCloseTo(2.02);
  program().shuttle("k");
  expect(playhead(), "where the picture begins that is seen").toBe(2);
  program().shuttle("j");
  program().shuttle("j");
  expect(program().speed).toBe(-2);
  pass(500);
  expect(playhead()).toBeCloseTo(1);
  pass(5000);
  expect([playhead(), program().speed]).toEqual([0, 1]);
  program().step(3);
  expect(playhead()).toBe(3 / 24);
});

test("another film stops it, and a drag is heard when it ends", () => {
  const { program, speaker } = openProgram();
  program().toggle();
  expect([speaker.sounds, program().duration]).toEqual([1, 10]);
  const clip = timeline()
    .getActiveSequence()!
    .tracks.flatMap((track) => track.clips)[0]!;
  timeline().beginGesture();
  timeline().moveClip(clip.id, 5);
  expect(program().duration).toBe(10);
  timeline().endGesture();
  expect(program().duration).toBe(15);

  timeline().clearTimeline();
  expect([program().isPlaying, program().duration, speaker.from, speaker.sounds]).toEqual([
    false,
    0,
    null,
    0,
  ]);
});
