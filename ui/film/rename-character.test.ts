import { expect, test, vi } from "vitest";
import type { CharacterRecord } from "../../common/production.ts";
import { ask } from "../kit/ask.tsx";
import { useProductionStore } from "../stores/production.ts";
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
