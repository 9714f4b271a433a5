import type { CharacterRecord } from "../../../common/production.ts";
import { roleNamed } from "../../film/rename-role.ts";
import { endStep } from "../../film/save-film.ts";
import { ask } from "../../kit/ask.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { renameOnPage } from "../page/rename-cues.ts";

/** When the name is finished, not with each letter: JO is on the way to JON. */
export async function renameCharacter(
  { id, name }: CharacterRecord,
  typed: string,
  { mayAsk = true } = {},
): Promise<void> {
  const wanted = typed.trim().toUpperCase();
  const isThere = () => useProductionStore.getState().getCharacterById(id)?.name === name;
  if (!isThere() || !wanted || wanted === name) return;
  const other = roleNamed(wanted);
  if (other && other.id !== id && !(mayAsk && (await areOne(name, wanted)) && isThere())) return;
  // Undo takes back the new name, and nothing that was written before.
  endStep();
  renameOnPage(name, wanted);
  endStep();
}

async function areOne(name: string, other: string): Promise<boolean> {
  const answer = await ask({
    type: "question",
    message: `Are ${name} and ${other} one person?`,
    detail: `Then ${other} speaks all lines of ${name}, and keeps the actor, the looks and the description that ${other} has now.`,
    buttons: ["One Person", `Keep ${name}`],
    defaultId: 1,
    cancelId: 1,
  });
  return answer === 0;
}
