import { expect, test, vi } from "vitest";
import type { CharacterRecord } from "../../common/production.ts";
import { scriptBlocks } from "../../common/screenplay/blocks.ts";
import { script } from "../../test/place-film.ts";
import { ask } from "../kit/ask.tsx";
import { useProductionStore } from "../stores/production.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { takeInScenes } from "./breakdown.ts";
import { renameCharacter } from "./rename-character.ts";

vi.mock("../kit/ask.tsx", () => ({ ask: vi.fn(async () => 1) }));

test("whoever gets the name of somebody else is asked about, and an apostrophe alone can be changed", async () => {
  const [neil, nora] = ["O’NEIL", "NORA"].map((name) => ({ id: name, name }) as CharacterRecord);
  useProductionStore.setState({ characters: [neil!, nora!] });
  const names = () => useProductionStore.getState().characters.map(({ name }) => name);
  await renameCharacter(nora!, "O'Neil");
  expect(vi.mocked(ask).mock.calls).toMatchObject([[{ message: "Are NORA and O’NEIL one person?" }]]);
  expect(names()).toEqual(["O’NEIL", "NORA"]);
  await renameCharacter(neil!, "O'Neil");
  expect(names()).toEqual(["O'NEIL", "NORA"]);
  expect(ask).toHaveBeenCalledOnce();
});

test("whoever is “NORA (YOUNG)” in an older film is asked nothing while nobody types", async () => {
  const [nora, young] = ["NORA", "NORA (YOUNG)"].map((name) => ({ id: name, name }) as CharacterRecord);
  useProductionStore.setState({ characters: [nora!, young!] });
  vi.mocked(ask).mockClear();
  await renameCharacter(young!, young!.name);
  expect(ask).not.toHaveBeenCalled();
});

test("whoever gets a name that scenes tell of is in them, and nobody else for it", async () => {
  const screenplay = script("INT. SHED - DAY", "Only young Anna sits here.");
  const [anna, child] = ["ANNA", "Character 2"].map((name) => ({ id: name, name }) as CharacterRecord);
  useProductionStore.setState({ characters: [anna!, child!], scenes: [] });
  useScreenplayStore.getState().setScreenplay(null, screenplay);
  takeInScenes(scriptBlocks(screenplay));
  const present = () => useProductionStore.getState().scenes.map(({ characterIds }) => characterIds);
  expect(present()).toEqual([[anna!.id]]);
  await renameCharacter(child!, "Young Anna");
  expect(present()).toEqual([[child!.id]]);
});
