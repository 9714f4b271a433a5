import { expect, test } from "vitest";
import type { Actor } from "../../stores/cast.ts";
import { formerFacesOf } from "./former-faces.ts";

test("each face that somebody had before comes with the views that it had, also where those came later", () => {
  const view = (path: string) => ({ type: "profile", path });
  const changes = [
    // As older records tell of pictures.
    { headshotPath: "/first.png", generatedImages: "[object Object]" },
    { headshotPath: "/second.png" },
    { generatedImages: JSON.stringify([view("/second-profile.png")]) },
  ];
  const versions = changes.map((change) => ({
    snapshotData: Object.entries(change).map(([field, oldValue]) => ({ field, oldValue })),
  }));
  const actor = { versions, headshotPath: "/third.png", generatedImages: [view("/third-profile.png")] };
  expect(formerFacesOf(actor as unknown as Actor)).toEqual([
    { headshotPath: "/first.png", images: [] },
    { headshotPath: "/second.png", images: [view("/second-profile.png")] },
  ]);
});
