import { expect, test } from "vitest";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import { elementsToDocument } from "../../common/screenplay/elements.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { asRevisionOfFilm, rememberScenes, takeInScenes, withSceneNumbers } from "./breakdown.ts";

const headings = (...headings: string[]) =>
  elementsToDocument(headings.map((text) => ({ type: "scene-heading", text })));

test("a scene that was cut and is written again on another day has its takes", () => {
  const take = (sceneNumber: number, sceneHeading: string) =>
    ({ id: sceneHeading, sceneNumber, metadata: { sceneHeading } }) as TakeRecord;
  useTakesStore.setState({ takes: [take(0, "INT. BAR"), take(7, "int. bar"), take(7, "int. bar - night")] });
  const script = headings("INT. BAR", "INT. BAR - NIGHT", "EXT. QUAY");
  expect(scriptBlocks(withSceneNumbers(script)).map((line) => line.sceneNumber)).toEqual([8, 7, 9]);
});

test("a revised script has the takes of the one that was there, also when the film was read again between them", () => {
  takeInScenes(scriptBlocks(withSceneNumbers(headings("INT. BARN - DAY", "EXT. PIER"))));
  const [barn, pier] = useProductionStore.getState().scenes;
  takeInScenes([]);
  rememberScenes();
  const revised = asRevisionOfFilm(headings("EXT. PIER - DAWN", "INT. BARN - NIGHT"));
  expect(scriptBlocks(revised).map((line) => line.sceneNumber)).toEqual([pier!.number, barn!.number]);
});
