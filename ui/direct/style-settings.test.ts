import { expect, test } from "vitest";
import { nameOfStyle } from "./style-settings.tsx";

test("an animation is called by the look that it is filmed in", () => {
  const names = [
    { lookStyle: "anime", animationStyleId: "musical-fantasy" },
    { lookStyle: "noir", animationStyleId: "own style" },
    {},
  ].map((settings) => nameOfStyle({ contentMode: "animation", ...settings }));
  expect(names).toEqual(["Anime", "own style", undefined]);
});
