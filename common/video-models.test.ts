import { expect, test } from "vitest";
import { resolveSceneRenderEngine, videoModels } from "./video-models.ts";

test("a scene renders with Kling unless it chose otherwise", () => {
  const renderSettings = { seedance25: { resolution: "480p" } };
  const resolve = (scene: Parameters<typeof resolveSceneRenderEngine>[0]) =>
    resolveSceneRenderEngine(scene, "kling-o3-pro");
  expect(resolve(null)).toEqual({ engine: "kling", videoModel: "kling-o3-pro" });
  expect(resolve({ renderSettings })).toEqual({ engine: "kling", videoModel: "kling-o3-pro" });
  expect(resolve({ renderModel: "seedance25" })).toEqual({ engine: "seedance25", settings: {} });
  expect(resolve({ renderModel: "seedance25", renderSettings })).toEqual({
    engine: "seedance25",
    settings: { resolution: "480p" },
  });
});

test("the models, their order and what they cost", () => {
  expect(Object.entries(videoModels).map(([id, model]) => [id, model.costPerSecond])).toEqual([
    ["seedance-2.0", 0.3034],
    ["kling-o3-pro", 0.168],
    ["kling-2.6-pro", 0.14],
    ["veo-3-fast", 0.08],
    ["kling-2.5-turbo", 0.048],
  ]);
});
