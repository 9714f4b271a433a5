import { expect, test } from "vitest";
import { lengthOfCut, type PlayedCut, playedCut } from "./played-cut.ts";
import type { Clip, Sequence, Track } from "./timeline.ts";

/** Tracks given by their ids, with clips written as "take 2-6". */
function sequence(tracks: Record<string, (string | [string, Partial<Clip>])[]>, flags = {}): Sequence {
  return {
    tracks: Object.entries(tracks).map(([id, clips]) => ({
      id,
      type: id.startsWith("v") ? "video" : "audio",
      clips: clips.map((each, index) => clipOf(`${id}.${index}`, ...([each].flat() as [string, object?]))),
      ...(flags as Record<string, Partial<Track>>)[id],
    })),
  } as unknown as Sequence;
}

function clipOf(id: string, written: string, more: Partial<Clip> = {}): Partial<Clip> {
  const [, name = "", from, to] = /^(\w+) (-?[\d.]+)-([\d.]+)$/.exec(written) ?? [];
  const [timelineIn, timelineOut] = [Number(from), Number(to)];
  const sourceType = name === "music" ? "audio" : "take";
  const sourceId = name;
  return {
    ...{ id, sourceType, sourceId, timelineIn, timelineOut, sourceIn: 10, sourceOut: 11 },
    ...{ volume: 100, fadeIn: 0, fadeOut: 0, isDisabled: false },
    ...more,
  };
}

/** "a 0-2 from 10": when each file plays, and from which of its seconds. */
function written(pieces: PlayedCut["clips"] | PlayedCut["sounds"]): string[] {
  return pieces.map(({ filePath, at, sourceIn, sourceOut }) => {
    return `${filePath} ${at}-${Number((at + sourceOut - sourceIn).toFixed(6))} from ${sourceIn}`;
  });
}

const play = (cut: Sequence) => playedCut(cut, ({ sourceId }) => (sourceId === "gone" ? null : sourceId));

test.each<[string, Parameters<typeof sequence>, string[]]>([
  [
    "a higher track covers the lower, and the last of a list the others",
    [{ v1: ["a 0-10", "b 8-9"], v2: ["c 2-4"] }],
    ["a 0-2 from 10", "c 2-4 from 10", "a 4-8 from 14", "b 8-9 from 10", "a 9-10 from 19"],
  ],
  [
    "what can't be seen covers nothing",
    [{ v1: ["a 0-4"], v2: ["gone 0-2", ["b 2-3", { isDisabled: true }]] }],
    ["a 0-4 from 10"],
  ],
  [
    "a hidden track and a muted one show nothing",
    [
      { v1: ["a 0-1"], v2: ["b 0-1"], v3: ["c 0-1"] },
      { v2: { isMuted: true }, v3: { isVisible: false } },
    ],
    ["a 0-1 from 10"],
  ],
  ["nothing plays before the beginning", [{ v1: ["a -2-1"] }], ["a 0-1 from 12"]],
  [
    "times that were added up leave no slivers",
    [{ v1: ["a 0-0.3", ["b 0-1", { timelineIn: 0.1 + 0.2 }]], v2: ["c 0.3-1"] }],
    ["a 0-0.3 from 10", "c 0.3-1 from 10"],
  ],
  [
    "sounds are not seen, wherever they lie",
    [{ v1: ["a 0-1"], v2: ["music 0-1", ["b 0-1", { linkedVideoClipId: "x" }]] }],
    ["a 0-1 from 10"],
  ],
])("%s", (_, tracks, seen) => {
  expect(written(play(sequence(...tracks)).clips)).toEqual(seen);
});

test.each<[string, Parameters<typeof sequence>, string[]]>([
  [
    "takes cover each other on their own track only, and music is added to all",
    [{ v1: ["music 0-9"], a1: ["a 0-4", "b 2-3", "music 1-2", "music 1-2"], a2: ["c 0-4"] }],
    [
      "music 0-9 from 10",
      "a 0-2 from 10",
      "c 0-4 from 10",
      "music 1-2 from 10",
      "music 1-2 from 10",
      "b 2-3 from 10",
      "a 3-4 from 13",
    ],
  ],
  [
    "a picture is silent, and its linked sound is heard wherever it lies",
    [
      {
        v1: ["a 0-1"],
        v2: [["b 0-1", { linkedVideoClipId: "x" }]],
        a1: [["c 0-1", { linkedAudioClipId: "x" }]],
      },
    ],
    ["b 0-1 from 10"],
  ],
  [
    "a soloed track silences all others",
    [{ v1: ["music 0-1"], a1: ["a 0-1"], a2: ["b 0-1"] }, { a2: { isSoloed: true } }],
    ["b 0-1 from 10"],
  ],
  [
    "a muted track is silent, soloed or not",
    [{ a1: ["a 0-1"], a2: ["b 0-1"] }, { a2: { isSoloed: true, isMuted: true } }],
    [],
  ],
])("%s", (_, tracks, heard) => {
  expect(written(play(sequence(...tracks)).sounds).sort()).toEqual(heard.toSorted());
});

test("a clip's own beginning comes over what was seen before, for as long as it is seen", () => {
  const transitionIn = { type: "cross_dissolve", duration: 1 } as const;
  const cut = play(
    sequence({
      v1: [
        ["a 0-4", { transitionIn }],
        ["b 6-9", { transitionIn }],
      ],
      v2: [["c 0.5-2", { transitionIn }], "d 5-7"],
    }),
  );
  expect(cut.clips.map(({ filePath, transition }) => [filePath, transition?.duration])).toEqual([
    ["a", 0.5],
    ["c", 1],
    ["a", undefined],
    ["d", undefined],
    ["b", undefined],
  ]);
});

test("loudness is that of the clip and its track, and only a clip's own ends fade", () => {
  const cut = play(
    sequence({ a1: [["a 0-9", { volume: 50, fadeIn: 1, fadeOut: 2 }], "b 4-5"] }, { a1: { volume: 60 } }),
  );
  expect(cut.sounds).toMatchObject([
    { volume: 30, fadeIn: 1, fadeOut: 0 },
    { volume: 60, fadeIn: 0, fadeOut: 0 },
    { volume: 30, fadeIn: 0, fadeOut: 2 },
  ]);
  expect(lengthOfCut(cut)).toBe(9);
});

test("a sound that was trimmed shorter than its fades rises and falls within what is left of it", () => {
  const cut = play(sequence({ a1: [["a 0-1", { fadeIn: 0.5, fadeOut: 2 }]] }));
  expect(cut.sounds).toMatchObject([{ fadeIn: 0.5, fadeOut: 1 }]);
});
