import { expect, test } from "vitest";
import { videoModelPolicy } from "./engines.ts";

test.each([
  ["kling-o3-pro", undefined, "reference-pool", false, "elements", 15],
  ["an unknown model", undefined, "reference-pool", false, "elements", 15],
  ["toString", undefined, "reference-pool", false, "elements", 15],
  ["seedance-2.0", "live-action", "anchor-chain", true, "anchor", 15],
  ["seedance-2.0", "animation", "reference-pool", true, "anchor", 15],
  ["kling-2.6-pro", "animation", "anchor-chain", false, "anchor", 10],
  ["veo-3-fast", undefined, "anchor-chain", false, "anchor", 8],
])("%s films %s by %s", (model, mode, chainStrategy, exactFrames, identityCarrier, maxSegmentSecs) => {
  const usesPool = chainStrategy === "reference-pool";
  expect(videoModelPolicy(model, mode)).toMatchObject({
    useReferencePool: usesPool,
    showReferencePoolInputs: usesPool,
    chainStrategy,
    showExactFramesToggle: exactFrames,
    anchorPolicy: { identityCarrier },
    maxSegmentSecs,
  });
});
