import { expect, test } from "vitest";
import type { SceneContinuityRecord } from "../continuity.ts";
import { addStoryboard, changeStoryboard, replaceStoryboardFrame } from "../continuity-changes.ts";
import { firstPicture } from "./first-picture.ts";

const frame = (id: string) => ({
  ...{ id, imagePath: `/${id}.jpg`, generatedAt: "" },
  ...{ storyboards: [], activeStoryboardIndex: 0 },
});
const captured = (scene: SceneContinuityRecord, imagePath: string) =>
  addStoryboard(scene, {
    frames: [{ index: 0, imagePath, scriptBeat: "", description: "" }],
    ...{ chunkCount: 1, planCached: false, generatedAt: "", notes: "", skipForPipeline: false },
  })!;

test("the next take begins with what was chosen last for its scene, and a frame that nobody chose is none", () => {
  const painted: SceneContinuityRecord = {
    anchorFrames: [frame("dusk"), frame("dawn")],
    activeAnchorFrameId: "dawn",
  };
  const still = captured(painted, "/still.jpg");
  const pinned = { ...still, openingFramePinnedId: "dusk" };
  const referenceTake = { takeId: "", takeNumber: 1, takePath: "", framePaths: ["/take.jpg"], setAt: "" };
  const cleared = changeStoryboard(still, "dawn", (board) => replaceStoryboardFrame(board, 0, ""));
  const cases: [SceneContinuityRecord | undefined, string | undefined][] = [
    [undefined, undefined],
    [painted, undefined],
    [still, "/still.jpg"],
    [cleared, undefined],
    [{ ...still, skipStoryboard: true }, undefined],
    [pinned, "/dusk.jpg"],
    [{ ...pinned, skipOpeningFrame: true }, undefined],
    [{ ...still, skipOpeningFrame: true }, undefined],
    [{ ...painted, keyFrame: { activePath: "/older.jpg" } }, "/older.jpg"],
    [{ ...pinned, referenceTake }, "/take.jpg"],
  ];
  for (const [scene, picture] of cases) expect(firstPicture(scene)?.imagePath).toBe(picture);
  // A file that is gone makes way for the next best.
  expect(firstPicture(pinned, (file) => file !== "/dusk.jpg")?.imagePath).toBe("/still.jpg");
});
