import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { directHandlers } from "./handlers.ts";

test("a render's price is told before it starts, with the studio's own markup, and not for no length", async () => {
  const studio = createTestStudio();
  const estimate = directHandlers(studio)["render:estimate-cost"];
  expect(await estimate({ videoModel: "veo-3-fast", sceneDurationSecs: 20 })).toEqual({
    ...{ success: true, unit: "segment", chunkCount: 3, plannedDurationSecs: 24, estimatedCost: 2.69 },
    confirmRequired: true,
  });
  studio.markup = { ...studio.markup, global: 0, skipRenderConfirm: true };
  expect(await estimate({ sceneDurationSecs: 10 })).toMatchObject({
    ...{ unit: "chunk", estimatedCost: 1.68, confirmRequired: false },
  });
  for (const sceneDurationSecs of [0, -1, "10" as unknown as number]) {
    expect(await estimate({ sceneDurationSecs })).toEqual({
      ...{ success: false, error: "No scene duration set — set a duration before rendering." },
    });
  }
});
