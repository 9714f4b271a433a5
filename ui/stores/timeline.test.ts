import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Clip, ClipSourceType, Sequence } from "../../common/edit/timeline.ts";
import type { SceneRecord } from "../../common/production.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { useImportedMediaStore } from "./imported-media.ts";
import { useMediaBinStore } from "./media-bin.ts";
import { useProductionStore } from "./production.ts";
import { useTakesStore } from "./takes.ts";
import { useTimelineStore } from "./timeline.ts";

const timeline = useTimelineStore.getState;

beforeEach(() => timeline().clearTimeline());

/** Lays a clip that plays its source from the beginning. */
function lay(trackId: string, start: number, end: number, sourceType: ClipSourceType = "audio"): string {
  return timeline().addClipToTrack(trackId, {
    sourceType,
    sourceId: "source",
    timelineIn: start,
    timelineOut: end,
    sourceIn: 0,
    sourceOut: end - start,
    name: `${trackId} from ${start}`,
    isDisabled: false,
  });
}

function clipsOn(trackId: string, sequence = timeline().getActiveSequence()): readonly Clip[] {
  return sequence?.tracks.find((track) => track.id === trackId)?.clips ?? [];
}

function clip(id: string | undefined): Clip {
  const found = timeline()
    .sequences.flatMap((sequence) => sequence.tracks.flatMap((track) => track.clips))
    .find((each) => each.id === id);
  if (!found) throw new Error(`No clip ${id}`);
  return found;
}

/** A take on v1 and its sound on a1. */
function layTake(start: number, end: number): [string, string] {
  const video = lay("v1", start, end, "take");
  return [video, clip(video).linkedAudioClipId ?? ""];
}

/** "0-5 5-10": where the clips of a track lie, in the order they were laid. */
function spans(trackId: string): string {
  return clipsOn(trackId)
    .map((each) => `${each.timelineIn}-${each.timelineOut}`)
    .join(" ");
}

function select(...clipIds: string[]): void {
  timeline().clearSelection();
  for (const id of clipIds) timeline().selectClip(id, true);
}

describe("laying clips", () => {
  test.each([
    ["v1", "take", "a1"],
    ["v2", "imported_video", "a2"],
    ["v3", "take", "a3"],
    ["v4", "take", "a3"],
    ["v1", "audio", null],
    ["v1", "nested_sequence", null],
  ] as const)("on %s a clip of the kind %s has its sound on %s", (trackId, sourceType, soundTrack) => {
    timeline().addVideoTrack();
    const id = lay(trackId, 2, 6, sourceType);
    const sounds = timeline().sequences[0]?.tracks.flatMap((t) => (t.type === "audio" ? t.clips : []));
    expect(clip(id)).toMatchObject({ trackId, volume: 100, fadeIn: 0, fadeOut: 0 });
    if (!soundTrack) return expect(sounds).toEqual([]);
    expect(sounds).toMatchObject([
      { id: clip(id).linkedAudioClipId, trackId: soundTrack, linkedVideoClipId: id, timelineIn: 2 },
    ]);
    expect(sounds?.[0]?.id).toMatch(/^clip_\d+_\w+_audio$/);
  });

  test("a clip for one sequence leaves the others alone, and one for a missing track is not laid", () => {
    const other = timeline().createSequence("Other");
    const { id: _, ...fields } = clip(lay("a2", 0, 1));
    timeline().addClipToSequence(other, "a2", fields);
    timeline().addClipToSequence(other, "a9", fields);
    const [master, second] = timeline().sequences;
    expect([clipsOn("a2", master).length, clipsOn("a2", second).length]).toEqual([1, 1]);
  });
});

describe("one clip over another", () => {
  test.each<[string, [number, number], string, string]>([
    ["the end", [8, 12], "0-8 8-12", "0-8 8-12"],
    ["the beginning", [0, 3], "3-10 0-3", "3-10 0-3"],
    ["the middle", [4, 6], "0-4 6-10 4-6", "0-4 6-10 4-6"],
    ["all of it", [0, 10], "0-10", "0-10"],
  ])("a take that is laid over %s of another cuts that away, sound and all", (_, span, pictures, sounds) => {
    layTake(0, 10);
    layTake(...span);
    expect([spans("v1"), spans("a1")]).toEqual([pictures, sounds]);
    for (const picture of clipsOn("v1")) {
      const sound = clip(picture.linkedAudioClipId);
      expect([sound.linkedVideoClipId, sound.timelineIn]).toEqual([picture.id, picture.timelineIn]);
      expect(sound.sourceIn).toBe(picture.sourceIn);
    }
  });

  test("the sound of a covered picture goes on where no other covers it, and with what is left of its picture", () => {
    layTake(0, 10);
    timeline().beginGesture();
    const [, sound] = layTake(4, 6);
    timeline().removeClip(sound);
    timeline().endGesture();
    expect([spans("v1"), spans("a1")]).toEqual(["0-4 6-10 4-6", "0-6 6-10"]);
    timeline().moveClip(clipsOn("v1")[1]!.id, 20);
    expect([spans("v1"), spans("a1")]).toEqual(["0-4 4-6 20-24", "0-6 20-24"]);
  });

  test("a clip that is pulled longer covers what lies behind it", () => {
    const [first] = layTake(0, 4);
    layTake(4, 8);
    timeline().updateClip(first, { timelineOut: 6, sourceOut: 6 });
    expect([spans("v1"), spans("a1")]).toEqual(["6-8 0-6", "0-4 4-8"]);
    expect(clipsOn("v1")[0]).toMatchObject({ sourceIn: 2 });
  });

  test("music and effects cover nothing and are never covered", () => {
    for (const track of ["a1", "v1"]) {
      lay(track, 0, 10);
      lay(track, 2, 4);
    }
    layTake(3, 6);
    expect([spans("v1"), spans("a1")]).toEqual(["0-10 2-4 3-6", "0-10 2-4 3-6"]);
  });

  test("a hand leads a clip over others without harm: only where it lets go they are cut, in the same step", () => {
    const [moved] = layTake(0, 4);
    layTake(4, 8);
    layTake(10, 14);
    const before = timeline().sequences;
    timeline().beginGesture();
    for (const start of [3, 6, 11]) timeline().moveClip(moved, start);
    expect(spans("v1")).toBe("4-8 10-14 11-15");
    timeline().endGesture();
    expect([spans("v1"), spans("a1")]).toEqual(["4-8 10-11 11-15", "4-8 10-11 11-15"]);
    const after = timeline().sequences;
    timeline().undo();
    expect(timeline().sequences).toBe(before);
    timeline().redo();
    expect(timeline().sequences).toBe(after);

    timeline().beginGesture();
    for (const start of [3, 11]) timeline().moveClip(moved, start);
    timeline().endGesture();
    timeline().undo();
    expect(timeline().sequences, "led away and back it has left no step").toBe(before);
  });
});

describe("whole frames", () => {
  /** Where a clip begins and ends, and where in its file: in frames. */
  const frames = ({ timelineIn, timelineOut, sourceIn, sourceOut }: Clip) =>
    [timelineIn, timelineOut, sourceIn, sourceOut].map((seconds) => seconds * 24);

  test("wherever a hand lets go, clips begin and end on the nearest frame, and a sound stays with its picture", () => {
    const [video, sound] = layTake(0.99, 5.03);
    expect(frames(clip(video))).toEqual([24, 121, 0, 97]);
    timeline().moveClip(video, 2.51);
    timeline().updateClip(sound, { timelineIn: 3.03, sourceIn: 0.53 });
    timeline().updateClip(video, { timelineIn: 3.67, sourceIn: 1.17 });
    timeline().bladeClip(video, 4.1);
    for (const { linkedAudioClipId, ...half } of clipsOn("v1")) {
      const lies = ({ timelineIn, sourceIn }: Clip) => Math.round((timelineIn - sourceIn) * 24);
      expect(lies(clip(linkedAudioClipId))).toBe(lies(half));
      expect(frames(half).map((place) => place % 1)).toEqual([0, 0, 0, 0]);
    }
    expect(clipsOn("v1").map(({ timelineIn }) => timelineIn * 24)).toEqual([88, 98]);
  });

  test("a cut right beside another one leaves nothing that is shorter than a frame", () => {
    layTake(0, 4);
    timeline().setPlayheadPosition(3.99);
    timeline().bladeAtPlayhead();
    expect(spans("v1")).toBe("0-4");
  });
});

describe("moving", () => {
  test("a video takes its sound along; the sound moves alone", () => {
    const [video, sound] = layTake(4, 8);
    timeline().moveClip(video, 10, "v2");
    expect(clip(video)).toMatchObject({ trackId: "v2", timelineIn: 10, timelineOut: 14 });
    expect(clip(sound)).toMatchObject({ trackId: "a1", timelineIn: 10, timelineOut: 14 });
    timeline().moveClip(sound, 11);
    expect([clip(video).timelineIn, clip(sound).timelineIn]).toEqual([10, 11]);
  });

  test("everything but the moved clip stays the same record", () => {
    const moved = lay("v3", 0, 5);
    lay("v3", 5, 9);
    lay("a2", 0, 9);
    timeline().createSequence("Other");
    const [master, other] = timeline().sequences as [Sequence, Sequence];
    timeline().moveClip(moved, 20);

    const [masterAfter, otherAfter] = timeline().sequences;
    expect(otherAfter).toBe(other);
    expect(masterAfter?.tracks.filter((track, index) => track !== master.tracks[index])).toHaveLength(1);
    expect(clipsOn("v3")[0]).toBe(clipsOn("v3", master)[1]);
    timeline().undo();
    expect(timeline().sequences[0]).toBe(master);
  });

  test("what changes nothing replaces nothing and is no step to undo", () => {
    const id = lay("v3", 1, 5);
    const before = timeline().sequences;
    timeline().moveClip(id, 1, "v3");
    timeline().moveClip(id, 3, "v9");
    timeline().moveClip("gone", 3);
    timeline().updateClip(id, { volume: 100 });
    timeline().bladeClip(id, 1);
    timeline().bladeClip(id, 5);
    timeline().unlinkAudio(id);
    timeline().linkAudioVideo(id, "gone");
    expect(timeline().sequences).toBe(before);
    expect(timeline().historyIndex).toBe(-1);
  });

  test("a nudge moves each clip once, in one step, and never before the beginning", () => {
    const [video, sound] = layTake(2, 4);
    timeline().updateClip(video, { trackId: "a3" });
    const early = lay("v3", 0.25, 3);
    select(sound, video, early);
    timeline().nudgeSelectedClips(-12);
    expect([video, sound, early].map((id) => clip(id).timelineIn)).toEqual([1.75, 1.75, 0]);
    timeline().undo();
    expect([video, sound, early].map((id) => clip(id).timelineIn)).toEqual([2, 2, 0.25]);
    expect(timeline().historyIndex).toBe(-1);
  });

  test("clips that are nudged against the beginning stop there together, and none cuts another away", () => {
    select(layTake(0.25, 3)[0], layTake(3, 5)[0], lay("a2", 4, 6));
    timeline().nudgeSelectedClips(-12);
    timeline().nudgeSelectedClips(-12);
    expect([spans("v1"), spans("a1"), spans("a2")]).toEqual([
      "0-2.75 2.75-4.75",
      "0-2.75 2.75-4.75",
      "3.75-5.75",
    ]);
  });

  test("a picture and its sound are switched off together", () => {
    const [video, sound] = layTake(0, 5);
    timeline().updateClip(sound, { isDisabled: true });
    expect([video, sound].map((id) => clip(id).isDisabled)).toEqual([true, true]);
  });

  test("a change of track by its field moves the clip there", () => {
    const id = lay("v1", 0, 5);
    timeline().updateClip(id, { trackId: "v2", flipped: true });
    expect(clipsOn("v1")).toEqual([]);
    expect(clipsOn("v2")).toMatchObject([{ id, trackId: "v2", flipped: true }]);
  });
});

describe("cutting", () => {
  test("a clip and its sound are cut at the same moment, and the halves belong together", () => {
    const [video, sound] = layTake(0, 4);
    lay("v1", 4, 6);
    const transitionIn = { type: "cross_dissolve", duration: 1 } as const;
    timeline().updateClip(video, { sourceIn: 1, sourceOut: 9, colorLabel: "red", transitionIn });
    timeline().updateClip(sound, { fadeIn: 0.5, fadeOut: 1 });
    timeline().bladeClip(sound, 2);
    const [left, right] = clipsOn("v1");
    expect(spans("v1")).toBe("0-2 2-4 4-6");
    expect(left).toMatchObject({ sourceIn: 1, sourceOut: 3, colorLabel: "red", transitionIn });
    expect(right).not.toHaveProperty("transitionIn");
    expect(right).toMatchObject({ sourceIn: 3, sourceOut: 9, colorLabel: "red" });
    expect(clipsOn("a1")).toMatchObject([
      { id: left?.linkedAudioClipId, linkedVideoClipId: left?.id, timelineOut: 2, fadeIn: 0.5, fadeOut: 0 },
      { id: right?.linkedAudioClipId, linkedVideoClipId: right?.id, timelineIn: 2, fadeIn: 0, fadeOut: 1 },
    ]);
  });

  test("a sound that plays at another time stays whole, linked to the half beside it", () => {
    const [video, sound] = layTake(0, 4);
    timeline().moveClip(sound, 6);
    timeline().bladeClip(video, 2);
    const [left, right] = clipsOn("v1");
    expect(left?.linkedAudioClipId).toBeUndefined();
    expect(right?.linkedAudioClipId).toBe(sound);
    expect(clip(sound)).toMatchObject({ timelineIn: 6, timelineOut: 10, linkedVideoClipId: right?.id });
  });

  test("at the playhead everything that plays there is cut once, in one step", () => {
    layTake(0, 4);
    lay("v3", 1, 3);
    lay("a3", 2, 5);
    timeline().setPlayheadPosition(2);
    timeline().bladeAtPlayhead();
    expect(["v1", "a1", "v3", "a3"].map((id) => clipsOn(id).length)).toEqual([2, 2, 2, 1]);
    timeline().undo();
    expect(["v1", "a1", "v3", "a3"].map((id) => clipsOn(id).length)).toEqual([1, 1, 1, 1]);
  });
});

describe("deleting", () => {
  test("a ripple closes the gaps of each track by itself", () => {
    const [a, , c] = [lay("v3", 0, 5), lay("v3", 5, 10), lay("v3", 10, 15), lay("v3", 15, 20)];
    lay("v2", 15, 20);
    select(c, a);
    timeline().deleteSelectedClips(true);
    expect(spans("v3")).toBe("0-5 5-10");
    expect(spans("v2")).toBe("15-20");
    expect(timeline().selectedClipIds).toEqual([]);
  });

  test("overlapping clips leave one gap, and nothing slides to before the beginning", () => {
    select(lay("v3", 0, 10), lay("v3", 5, 15));
    lay("v3", 8, 16);
    lay("v3", 15, 20);
    timeline().deleteSelectedClips(true);
    expect(spans("v3")).toBe("0-8 0-5");
  });

  test("a picture's sound goes with it, and those behind stay in step; a sound goes alone", () => {
    const [first] = layTake(0, 4);
    const [second, secondSound] = layTake(4, 6);
    const [third, thirdSound] = layTake(6, 8);
    timeline().moveClip(thirdSound, 6.5);
    lay("a1", 8, 9);
    select(first);
    timeline().deleteSelectedClips(true);
    expect([spans("v1"), spans("a1")]).toEqual(["0-2 2-4", "0-2 2.5-4.5 4-5"]);

    select(secondSound);
    timeline().deleteSelectedClips(true);
    expect([spans("v1"), spans("a1")]).toEqual(["0-2 2-4", "2.5-4.5 2-3"]);
    expect(clip(second)).not.toHaveProperty("linkedAudioClipId");
    timeline().removeClip(third);
    expect([spans("v1"), spans("a1")]).toEqual(["0-2", "2-3"]);
  });

  test("no clip of a sequence that is not on show is deleted, cut or copied", () => {
    const hidden = lay("v3", 0, 5);
    const other = timeline().createSequence("Other");
    select(hidden);
    timeline().copySelectedClips();
    timeline().setActiveSequence(other);
    timeline().cutSelectedClips();
    select(hidden);
    timeline().deleteSelectedClips();
    expect(clip(hidden)).toBeDefined();
    expect(timeline().clipboard).toHaveLength(1);
  });
});

describe("copying", () => {
  test("a picture and its sound are pasted as one new pair, with the selection on it", () => {
    const [video, sound] = layTake(4, 6);
    const asSeen = { flipped: true, transitionIn: { type: "fade_white", duration: 1 } } as const;
    timeline().updateClip(video, { ...asSeen, volume: 40 });
    const later = lay("v3", 7, 9);
    select(later, sound, video);
    timeline().copySelectedClips();
    timeline().setPlayheadPosition(10);
    timeline().pasteClipsAtPlayhead();

    const [, newVideo] = clipsOn("v1");
    const [, newSound] = clipsOn("a1");
    expect([spans("v1"), spans("a1"), spans("v3")]).toEqual(["4-6 10-12", "4-6 10-12", "7-9 13-15"]);
    expect(newVideo).toMatchObject({ ...asSeen, linkedAudioClipId: newSound?.id, volume: 40 });
    expect(newSound?.linkedVideoClipId).toBe(newVideo?.id);
    expect(new Set(timeline().selectedClipIds)).toEqual(
      new Set([newVideo?.id, newSound?.id, clipsOn("v3")[1]?.id]),
    );
    timeline().undo();
    expect(["v1", "a1", "v3"].map((id) => clipsOn(id).length)).toEqual([1, 1, 1]);
  });

  test("a picture comes with its sound, or gets a new one; a sound comes alone", () => {
    const [video, sound] = layTake(0, 2);
    timeline().updateClip(sound, { volume: 30 });
    select(video);
    timeline().copySelectedClips();
    timeline().setPlayheadPosition(10);
    timeline().pasteClipsAtPlayhead();
    expect(clipsOn("a1")).toMatchObject([{}, { volume: 30, linkedVideoClipId: clipsOn("v1")[1]?.id }]);
    select(sound);
    timeline().cutSelectedClips();
    timeline().setPlayheadPosition(20);
    timeline().pasteClipsAtPlayhead();
    expect(clipsOn("a1")).toHaveLength(2);
    expect(clipsOn("a1")[1]).not.toHaveProperty("linkedVideoClipId");
    select(video);
    timeline().copySelectedClips();
    timeline().setPlayheadPosition(30);
    timeline().pasteClipsAtPlayhead();
    expect([clipsOn("v1").length, clipsOn("a1").length]).toEqual([3, 3]);
  });

  test("cutting closes the gap in one step", () => {
    const first = lay("v3", 0, 5);
    lay("v3", 5, 8);
    select(first);
    timeline().cutSelectedClips();
    expect(spans("v3")).toBe("0-3");
    timeline().undo();
    expect(spans("v3")).toBe("0-5 5-8");
  });
});

describe("from the source viewer", () => {
  let takeId: string;

  beforeEach(() => {
    const metadata = { duration: 8 } as TakeRecord["metadata"];
    takeId = useTakesStore.getState().addTake({ sceneNumber: 3, segmentNumber: 1, takeNumber: 2, metadata });
    useProductionStore.setState({ scenes: [{ number: 1 }, { number: 3 }] as SceneRecord[] });
    useMediaBinStore.getState().setSelectedSourceClip(takeId);
    timeline().setPlayheadPosition(5);
  });

  test("an insert makes room on every track, between the marks", () => {
    lay("v1", 5, 6);
    lay("a2", 0, 10);
    lay("a3", 0, 5);
    // A film that is stopped seldom stands right where a frame begins.
    useMediaBinStore.getState().setInPoint(1.03);
    useMediaBinStore.getState().setOutPoint(4.03);
    timeline().insertClipAtPlayhead();
    expect(clipsOn("v1")[1]).toMatchObject({
      sourceType: "take",
      sourceId: takeId,
      name: "Scene 2 T2",
      timelineIn: 5,
      timelineOut: 8,
      sourceIn: 1,
      sourceOut: 4,
    });
    expect(spans("a1")).toBe("5-8");
    expect([spans("v1"), spans("a2"), spans("a3")]).toEqual(["8-9 5-8", "0-13", "0-5"]);
    expect(clipsOn("a2")[0]?.sourceOut).toBe(10);
    timeline().undo();
    expect([spans("v1"), spans("a1"), spans("a2")]).toEqual(["5-6", "", "0-10"]);
  });

  test("an insert into a take cuts it there, and its sound with it", () => {
    const [, sound] = layTake(3, 9);
    const [, early] = layTake(9, 12);
    timeline().moveClip(early, 4, "a2");
    timeline().updateClip(sound, { timelineOut: 8 });
    timeline().insertClipAtPlayhead();
    expect(spans("v1")).toBe("3-5 13-17 17-20 5-13");
    expect([spans("a1"), spans("a2")]).toEqual(["3-5 13-16 5-13", "4-5 13-15"]);
    expect(clipsOn("v1")[1]).toMatchObject({ sourceIn: 2, linkedAudioClipId: clipsOn("a1")[1]?.id });
    expect(clipsOn("a2")[1]).toMatchObject({ sourceIn: 1, linkedVideoClipId: clipsOn("v1")[2]?.id });
  });

  test("a picture above an insert goes on after it when its sound begins only there", () => {
    const picture = lay("v2", 3, 9, "take");
    timeline().updateClip(clip(picture).linkedAudioClipId!, { timelineIn: 6, sourceIn: 3 });
    timeline().insertClipAtPlayhead();
    expect([spans("v2"), spans("a2")]).toEqual(["3-5 13-17", "14-17"]);
    expect(clipsOn("v2")[1]).toMatchObject({ sourceIn: 2, linkedAudioClipId: clipsOn("a2")[0]?.id });
  });

  test("an overwrite takes the place of what was there", () => {
    const { addVideo } = useImportedMediaStore.getState();
    const id = addVideo({ name: "Harbour", filePath: "/harbour.mp4", duration: 2, fileSize: 1 });
    useMediaBinStore.getState().setSelectedSourceClip(id);
    layTake(0, 10);
    timeline().overwriteClipAtPlayhead();
    expect(spans("v1")).toBe("0-5 7-10 5-7");
    expect(clipsOn("v1")[2]).toMatchObject({ sourceType: "imported_video", name: "Harbour" });
    // Three frames of it would flash up behind.
    timeline().clearTimeline();
    timeline().setPlayheadPosition(5);
    layTake(5, 7.125);
    timeline().overwriteClipAtPlayhead();
    expect([spans("v1"), spans("a1")]).toEqual(["5-7.125", "5-7.125"]);
  });

  test("a piece is marked also in a video that doesn't tell its length", () => {
    const { addVideo } = useImportedMediaStore.getState();
    const id = addVideo({ name: "Broken off", filePath: "/broken.mp4", duration: 0, fileSize: 1 });
    useMediaBinStore.getState().setSelectedSourceClip(id);
    timeline().insertClipAtPlayhead();
    expect(clipsOn("v1")).toEqual([]);
    useMediaBinStore.setState({ inPoint: 1, outPoint: 2 });
    timeline().insertClipAtPlayhead();
    expect(clipsOn("v1")).toMatchObject([{ name: "Broken off", sourceIn: 1, sourceOut: 2 }]);
  });

  test.each([
    ["the marks lie on each other", () => useMediaBinStore.setState({ inPoint: 3, outPoint: 3 })],
    ["the out mark comes first", () => useMediaBinStore.setState({ inPoint: 4, outPoint: 2 })],
    ["the in mark is past the end", () => useMediaBinStore.setState({ inPoint: 8 })],
    ["no clip is shown", () => useMediaBinStore.getState().setSelectedSourceClip(null)],
    [
      "the take is gone",
      () => {
        useMediaBinStore.setState({ inPoint: 1, outPoint: 2 });
        useTakesStore.getState().removeTake(takeId);
      },
    ],
    ["there is no V1", () => timeline().removeVideoTrack("v1")],
  ])("nothing happens when %s", (_, prepare) => {
    lay("a2", 0, 10);
    prepare();
    const before = timeline().sequences;
    timeline().insertClipAtPlayhead();
    timeline().overwriteClipAtPlayhead();
    expect(timeline().sequences).toBe(before);
  });
});

describe("undo", () => {
  test("takes back one action at a time and brings it again, until something new is done", () => {
    const id = lay("v3", 0, 1);
    for (const start of [1, 2, 3]) timeline().moveClip(id, start);
    const starts = ["undo", "undo", "undo", "undo", "redo", "redo", "redo", "redo", "undo"] as const;
    expect(
      starts.map((step) => {
        timeline()[step]();
        return clip(id).timelineIn;
      }),
    ).toEqual([2, 1, 0, 0, 1, 2, 3, 3, 2]);
    timeline().moveClip(id, 9);
    timeline().redo();
    expect(clip(id).timelineIn).toBe(9);
    timeline().undo();
    expect(clip(id).timelineIn).toBe(2);
    timeline().undo();
    expect(clip(id).timelineIn).toBe(1);
  });

  test("a whole drag is one step", () => {
    const id = lay("v3", 0, 1);
    for (const drag of [
      [1, 2, 3],
      [4, 5],
    ]) {
      timeline().beginGesture();
      for (const start of drag) timeline().moveClip(id, start);
      timeline().endGesture();
    }
    timeline().undo();
    expect(clip(id).timelineIn).toBe(3);
    timeline().undo();
    expect(clip(id).timelineIn).toBe(0);
  });

  test("reaches 50 steps back", () => {
    const id = lay("v3", 0, 1);
    for (let start = 1; start <= 60; start++) timeline().moveClip(id, start);
    for (let step = 0; step < 60; step++) timeline().undo();
    expect(clip(id).timelineIn).toBe(10);
  });

  test("shows the Master when the sequence on show is undone", () => {
    const id = lay("v3", 0, 1);
    timeline().moveClip(id, 4);
    const other = timeline().createSequence("Other");
    timeline().setActiveSequence(other);
    timeline().undo();
    expect(timeline().getActiveSequence()?.isMaster).toBe(true);
    timeline().redo();
    expect(timeline().sequences.map((sequence) => sequence.id)).toContain(other);
  });
});

describe("locks", () => {
  /** What is done to a cut with a take on V1, music on A2 and a take behind it on V3. */
  function locked(trackId: string) {
    const [video, sound] = layTake(0, 10);
    const music = lay("a2", 0, 20);
    const other = lay("v3", 12, 16, "take");
    timeline().setPlayheadPosition(5);
    select(video, music, other);
    timeline().toggleTrackLock(trackId);
    return { video, sound, music, other };
  }
  const selected = () => new Set(timeline().selectedClipIds);

  test.each<[string, (clips: ReturnType<typeof locked>) => void]>([
    ["moved", ({ video }) => timeline().moveClip(video, 3)],
    ["trimmed", ({ sound }) => timeline().updateClip(sound, { timelineOut: 8 })],
    ["cut", ({ video }) => timeline().bladeClip(video, 5)],
    ["deleted", ({ video }) => timeline().removeClip(video)],
    ["covered", () => lay("v1", 4, 6, "take")],
    ["taken away with its track", () => timeline().removeVideoTrack("v1")],
    [
      "covered by a hand that lets go there",
      ({ other }) => {
        timeline().beginGesture();
        timeline().moveClip(other, 2, "v1");
        timeline().endGesture();
      },
    ],
  ])("a picture whose sound is locked isn't %s, and the lock lights up", (_, attempt) => {
    const clips = locked("a1");
    const before = timeline().sequences;
    attempt(clips);
    expect(timeline().sequences).toBe(before);
    expect(timeline().litLock).toEqual({ trackId: "a1" });
    expect(timeline().historyIndex).toBe(-1);
  });

  test("what is locked is neither selected nor cut with the rest", () => {
    const { video, sound, music, other } = locked("a1");
    expect(selected()).toEqual(new Set([music, other]));
    timeline().selectAllClips();
    expect(selected()).toEqual(new Set([music, other, clip(other).linkedAudioClipId]));
    timeline().bladeAtPlayhead();
    expect([spans("v1"), spans("a2")]).toEqual(["0-10", "0-5 5-20"]);
    expect([clip(video).timelineOut, clip(sound).timelineOut]).toEqual([10, 10]);
  });

  test("while music is locked a cutaway's sound lies elsewhere, and an insert leaves the music where it is", () => {
    locked("a2");
    lay("v2", 2, 4, "take");
    expect([spans("a2"), spans("a3")]).toEqual(["0-20", "12-16 2-4"]);
    const metadata = { duration: 3 } as TakeRecord["metadata"];
    const take = useTakesStore
      .getState()
      .addTake({ sceneNumber: 1, segmentNumber: 1, takeNumber: 1, metadata });
    useMediaBinStore.getState().setSelectedSourceClip(take);
    timeline().insertClipAtPlayhead();
    expect([spans("v1"), spans("v3"), spans("a2")]).toEqual(["0-5 8-13 5-8", "15-19", "0-20"]);
    timeline().toggleTrackLock("v3");
    const before = timeline().sequences;
    timeline().insertClipAtPlayhead();
    expect(timeline().sequences).toBe(before);
    expect(timeline().litLock).toEqual({ trackId: "v3" });
  });
});

describe("tracks", () => {
  test("a flag holds for the track in every sequence, a removal for the one on show", () => {
    const kept = lay("a2", 0, 5);
    timeline().setActiveSequence(timeline().createSequence("Other"));
    timeline().toggleTrackMute("a1");
    timeline().toggleTrackVisibility("v1");
    timeline().removeAudioTrack("a2");
    const flags = timeline().sequences.map(({ tracks }) => [tracks[3]?.isMuted, tracks[0]?.isVisible]);
    expect(flags).toEqual([
      [true, false],
      [true, false],
    ]);
    expect(
      timeline()
        .getActiveSequence()
        ?.tracks.map((track) => track.id),
    ).not.toContain("a2");
    expect(clip(kept)).toBeDefined();
    timeline().undo();
    expect(timeline().getActiveSequence()?.tracks).toHaveLength(6);
  });

  test("the sounds of its pictures go with a removed track", () => {
    layTake(0, 2);
    lay("a1", 2, 3);
    timeline().removeVideoTrack("v1");
    expect(spans("a1")).toBe("2-3");
  });

  test("a new track never takes the name of another", () => {
    timeline().removeVideoTrack("v2");
    timeline().addVideoTrack();
    timeline().addVideoTrack();
    timeline().addAudioTrack();
    expect(
      timeline()
        .getActiveSequence()
        ?.tracks.map((track) => track.name),
    ).toEqual("V1 V3 V4 V5 A1 A2 A3 A4".split(" "));
  });
});

describe("sequences", () => {
  test("the Master can't be deleted and follows a deleted sequence on the screen", () => {
    const warn = vi.spyOn(console, "warn").mockReturnValue();
    const master = timeline().ensureMasterTimeline();
    const other = timeline().createSequence("Other");
    expect(timeline().activeSequenceId).toBe(master);
    timeline().setActiveSequence(other);
    timeline().deleteSequence(master);
    expect(timeline().sequences).toHaveLength(2);
    expect(warn).toHaveBeenCalledWith("Cannot delete Master Timeline");
    timeline().deleteSequence(other);
    expect(timeline().activeSequenceId).toBe(master);
    warn.mockRestore();
  });

  test("each shot scene is laid out once, with its best take", () => {
    const take = (id: string, sceneNumber: number, rating: string, day: number, duration?: number) =>
      ({
        id,
        sceneNumber,
        takeNumber: day,
        createdAt: `2026-01-0${day}T10:00:00.000Z`,
        metadata: { rating, duration },
      }) as TakeRecord;
    const takes = [
      take("old green", 1, "green", 1, 3),
      take("green", 1, "green", 2, 7),
      take("new", 1, "yellow", 3),
      take("red", 3, "red", 1),
      take("newest red", 3, "red", 4),
    ];
    const scenes = [3, 2, 1].map((number) => ({ number }) as SceneRecord);
    expect(timeline().initializeSequencesFromScenes(scenes, takes)).toBe(true);
    expect(timeline().initializeSequencesFromScenes(scenes, takes)).toBe(false);

    const [, third, first, ...more] = timeline().sequences;
    expect(more).toEqual([]);
    expect([first?.name, first?.sceneId, third?.name]).toEqual(["Scene 3", 1, "Scene 1"]);
    expect(clipsOn("v1", first)).toMatchObject([
      { sourceId: "green", timelineOut: 7, name: "Scene 3 Take 2" },
    ]);
    expect(clipsOn("a1", third)).toMatchObject([{ sourceId: "newest red", timelineOut: 5 }]);
    expect(timeline().getActiveSequence()?.isMaster).toBe(true);
  });
});

test("the playhead jumps between markers and cuts", () => {
  lay("v3", 2, 6);
  lay("v2", 6, 9);
  expect(timeline().getEditPoints()).toEqual([0, 2, 6, 9]);
  expect(timeline().getLastClipEndTime()).toBe(9);
  for (const time of [7, 3.01, 1, 7]) timeline().addMarker(time);
  expect(timeline().markers.map(({ time }) => time)).toEqual([1, 3.01, 7]);
  timeline().setPlayheadPosition(3);
  const { jumpToNextMarker, jumpToPrevMarker, jumpToEditPoint } = timeline();
  const jumps: [() => void, number][] = [
    [jumpToNextMarker, 7],
    [jumpToNextMarker, 7],
    [() => jumpToEditPoint("next"), 9],
    [() => jumpToEditPoint("next"), 9],
    [() => jumpToEditPoint("prev"), 6],
    [jumpToPrevMarker, 3.01],
    [jumpToPrevMarker, 1],
  ];
  for (const [jump, expected] of jumps) {
    jump();
    expect(timeline().playheadPosition).toBe(expected);
  }
});
