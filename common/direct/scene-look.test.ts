import { expect, test } from "vitest";
import { getLookPreset } from "../looks/look-presets.ts";
import { markupDefaults } from "../prices.ts";
import { chooseSceneEngine, type SceneEngineChoice, sceneCost } from "./engine-choice.ts";
import {
  buildStyleText,
  describeStyleSetting,
  hasOwnStyle,
  styleContextFor,
  styleOfScene,
} from "./style-text.ts";

test("the film's look is told in its own words, else those of its preset, and never in those of the other kind of film", () => {
  const cinematic = getLookPreset("cinematic")!.expandedDescription;
  const anime = getLookPreset("anime")!.expandedDescription;
  const cases = [
    [{ lookStyle: "custom", lookStyleCustom: " Wet. " }, "Wet.", "Wet."],
    [
      { lookStyle: "custom", lookStyleCustom: "Wet.", personalDirectingStyle: "Slow." },
      "Wet. Slow.",
      "Wet. Slow.",
    ],
    [{ lookStyle: "custom", lookStyleCustom: " " }, cinematic, ""],
    [{ lookStyle: "anime", personalDirectingStyle: "Slow." }, "Slow.", `${anime} Slow.`],
    [{ lookStyle: "nonsense" }, cinematic, ""],
    [undefined, cinematic, ""],
  ] as const;
  for (const [settings, liveAction, animation] of cases) {
    expect(buildStyleText(settings, "live-action")).toBe(liveAction);
    expect(buildStyleText(settings, "animation")).toBe(animation);
  }
});

test("a scene is told what its settings mean, a pickup shot only their names", () => {
  const settings = {
    contentMode: "live-action",
    aspectRatio: "2.39:1",
    directingStyle: "dune",
    era: "own",
  } as const;
  const look = describeStyleSetting("directingStyle", "dune");
  expect(look).toMatch(/^Desert Epic Messiah \(.+, 2021\) — vast desert/);
  expect(styleContextFor("scene", settings)).toMatchObject({
    ...{ directingStyle: look, era: "own", aspectRatio: "2.39:1" },
    personalStyle: getLookPreset("cinematic")!.expandedDescription,
  });
  expect(styleContextFor("prompt pickup", settings).directingStyle).toBe("dune");
  const drawnBefore = { lookStyle: "anime", directingStyle: getLookPreset("anime")!.name };
  expect(styleContextFor("scene", drawnBefore).directingStyle).toBeUndefined();
  const animation = {
    contentMode: "animation",
    animationStyleId: "gone",
    customAnimationStyle: "Chalk",
  } as const;
  expect(styleContextFor("script pickup", animation)).toEqual({
    contentMode: "animation",
    animationStyle: "Chalk",
  });
});

test("a scene with a look of its own is filmed in that one, and not in the film's", () => {
  const film = { lookStyle: "noir", personalDirectingStyle: "Slow.", contentMode: "live-action" } as const;
  const western = getLookPreset("western")!.expandedDescription;
  const noir = getLookPreset("noir")!.expandedDescription;
  const cases = [
    [{ lookStyle: "western" }, "Western", `${western} Slow.`],
    [{ lookStyle: "western", personalStyle: "Handheld." }, "Western", `${western} Handheld.`],
    [{ customDescription: "Shot in mirrors" }, "Shot in mirrors", `Shot in mirrors. ${noir} Slow.`],
    [{ personalStyle: "Handheld." }, undefined, `${noir} Handheld.`],
    [{ lookStyle: "anime", customDescription: " " }, undefined, `${noir} Slow.`],
  ] as const;
  for (const [styleOverride, directingStyle, personalStyle] of cases) {
    expect(styleOfScene(film, { styleOverride })).toMatchObject({ directingStyle, personalStyle });
  }
  const drawn = { ...film, lookStyle: "anime", contentMode: "animation" } as const;
  const dusty = { lookStyle: "western" };
  expect(styleOfScene(drawn, { styleOverride: dusty })).toEqual(styleOfScene(drawn));

  // Where a scene is said to have one, it is filmed in it.
  const said = [
    [dusty, "live-action", true],
    [dusty, "animation", false],
    [{ personalStyle: "", lookStyle: "", customDescription: " " }, "live-action", false],
    [null, "live-action", false],
  ] as const;
  for (const [style, contentMode, isSaid] of said) expect(hasOwnStyle(style, contentMode)).toBe(isSaid);
});

test("live action is filmed by Kling, whatever the scene remembers", () => {
  const scene = { renderModel: "seedance25" } as const;
  expect(chooseSceneEngine(scene, { contentMode: "live-action" })).toEqual({
    engine: "kling",
    videoModel: "kling-o3-pro",
  });
  expect(chooseSceneEngine(scene, { contentMode: "animation" })).toEqual({
    engine: "seedance25",
    seedanceSettings: {},
  });
  const costOn = (choice: SceneEngineChoice) => sceneCost(choice, 20, undefined, markupDefaults);
  expect(costOn(chooseSceneEngine(scene, {}))).toMatchObject({ chunkCount: 2, estimatedCost: 3.76 });
  const drawn = chooseSceneEngine(scene, { contentMode: "animation" });
  expect(costOn(drawn)).toEqual({ chunkCount: 1, estimatedCost: 10.35 });
});
