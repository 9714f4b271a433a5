import { expect, test } from "vitest";
import { appendAntiSheenTerms } from "./negative-prompt.ts";
import { buildStyleAnchor } from "./style.ts";

const grain = "shot on real film with natural photographic grain and organic skin texture";

test.each([
  [
    { dpStyle: "Hard side light", filmStock: "16mm", personalStyle: "Salt and \n rust" },
    `Hard side light. 16mm. Salt and rust. ${grain}`,
  ],
  [{ expandedDescription: "Cold light! Wet stone." }, `Cold light. ${grain}`],
  [{}, grain],
  [{ filmStock: "x".repeat(400) }, `${"x".repeat(240)}. ${grain}`],
  [{ personalStyle: "Slow and warm. ".repeat(20) }, `Slow and warm. ${grain}`],
  [{ contentMode: "animation", filmStock: "16mm" }, "stylized animation artwork"],
  [{ contentMode: "animation", animationStyle: " Soft ink " }, "Soft ink"],
  [{ contentMode: "animation", animationStyle: `${"Soft ink. ".repeat(29)}Watercolour.` }, /Soft ink$/],
])("the look of %o in a few words", (style, anchor) => {
  expect(buildStyleAnchor(style)).toMatch(anchor);
  expect(buildStyleAnchor(style).length).toBeLessThanOrEqual(320);
});

test("real people are kept from looking like plastic, each way named once", () => {
  const said = "blurry, WAXY SKIN";
  const whole = appendAntiSheenTerms(said, false);
  expect(whole.split(", ")).toHaveLength(12);
  expect(whole.startsWith(`${said}, plastic skin, over-smoothed faces`)).toBe(true);
  expect(appendAntiSheenTerms(whole, false)).toBe(whole);
  expect(appendAntiSheenTerms(said, true)).toBe(said);
});
