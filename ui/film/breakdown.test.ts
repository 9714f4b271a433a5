import { expect, test } from "vitest";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import { elementsToDocument } from "../../common/screenplay/elements.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { useTakesStore } from "../stores/takes.ts";
import { withSceneNumbers } from "./breakdown.ts";

test("a scene that was cut and is written again on another day has its takes", () => {
  const take = (sceneNumber: number, sceneHeading: string) =>
    ({ id: sceneHeading, sceneNumber, metadata: { sceneHeading } }) as TakeRecord;
  useTakesStore.setState({ takes: [take(0, "INT. BAR"), take(7, "int. bar"), take(7, "int. bar - night")] });
  const headings = ["INT. BAR", "INT. BAR - NIGHT", "EXT. QUAY"];
  const script = elementsToDocument(headings.map((text) => ({ type: "scene-heading", text })));
  expect(scriptBlocks(withSceneNumbers(script)).map((line) => line.sceneNumber)).toEqual([8, 7, 9]);
});
