import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { type PricedProvider, priceWithMarkup } from "../../common/prices.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { loadMarkupConfig, saveMarkupConfig } from "./markup.ts";

test("prices carry the markup that the administrator set, for one provider or for all", () => {
  onTestFinished(() => void vi.restoreAllMocks());
  const studio = createTestStudio();
  const file = path.join(studio.folders.data, "markup-config.json");
  const price = (provider: PricedProvider, amount: number) =>
    priceWithMarkup(amount, studio.markup, provider);

  loadMarkupConfig(studio);
  expect([price("kling", 0.112), price("veo", 0.8)]).toEqual([0.1254, 0.896]);

  saveMarkupConfig(studio, { global: 20 });
  expect(price("seedance", 0.3034)).toBe(0.3641);
  expect(JSON.parse(fs.readFileSync(file, "utf8"))).toEqual({ global: 20 });
  expect(studio.markup).toMatchObject({ global: 20, veo: null, skipRenderConfirm: false });

  saveMarkupConfig(studio, { veo: 0 });
  loadMarkupConfig(studio);
  expect([price("veo", 0.8), price("kling", 1)]).toEqual([0.8, 1.12]);

  fs.writeFileSync(file, "{");
  loadMarkupConfig(studio);
  expect(price("veo", 0.8)).toBe(0.896);
});
