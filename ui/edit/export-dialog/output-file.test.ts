import { expect, test } from "vitest";
import { proposedName } from "./output-file.ts";

test("an exported film is called like the film, in its own script", () => {
  const now = new Date(2026, 2, 4, 5, 6, 7);
  const names = ["My Film: Take 2", "Ночь в гавани", "हिन्दी", "霧".repeat(200)];
  expect(names.map((name) => proposedName(name, now))).toEqual([
    "My_Film__Take_2_20260304_050607.mp4",
    "Ночь_в_гавани_20260304_050607.mp4",
    "हिन्दी_20260304_050607.mp4",
    `${"霧".repeat(70)}_20260304_050607.mp4`,
  ]);
});
