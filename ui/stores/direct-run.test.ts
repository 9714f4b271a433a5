/*
 * Checks that progress and errors change only a run that was started, and that an error keeps the
 * counts reached so far.
 */
import { expect, test } from "vitest";
import { useDirectRunStore } from "./direct-run.ts";

const run = () => useDirectRunStore.getState();

test("progress belongs to a run that was started, and an error ends it where it stood", () => {
  run().updateActionProgress("shooting", 2, 5);
  run().setActionError("too late");
  expect(run().actionGeneration).toBeNull();

  run().startActionGeneration(3);
  run().updateActionProgress("shooting", 2, 5);
  run().setActionError("no credit");
  expect(run().actionGeneration).toEqual({
    sceneNumber: 3,
    phase: "done",
    segment: 2,
    totalSegments: 5,
    error: "no credit",
  });
  // Counts left out become null instead of staying at 2 of 5.
  run().updateActionProgress("finalizing");
  expect(run().actionGeneration).toMatchObject({ segment: null, totalSegments: null });
});
