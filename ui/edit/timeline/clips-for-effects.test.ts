import { expect, test } from "vitest";
import { cutOf } from "../../../test/cut-of-takes.ts";
import { featureFilm } from "../../../test/feature-film.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { clipsForEffects } from "./clips-for-effects.ts";

test("a clip and its linked sound are one picture, and so are two clips that show the same", () => {
  const { takes } = featureFilm({ scenes: 1, takes: 2 });
  useTakesStore.setState({ takes });
  const [first, second] = takes;
  const { sequences } = cutOf([first!, second!, second!], 3, (_, index) => ({
    ...{ timelineIn: index * 4, timelineOut: index * 4 + 2 },
  }));
  const ids = sequences[0]!.tracks.flatMap(({ clips }) => clips.map(({ id }) => id));
  expect(ids).toHaveLength(6);
  const toRestyle = (clipIds: string[]) => clipsForEffects(sequences[0]!, clipIds).map(({ id }) => id);
  expect(toRestyle(ids)).toEqual([first!.id, second!.id]);
  // Whoever chooses the sound alone means the picture too.
  expect(toRestyle(["clip_0_audio"])).toEqual([first!.id]);
});
