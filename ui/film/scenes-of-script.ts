import type { ScriptBlock } from "../../common/screenplay/blocks.ts";
import { deriveScenes } from "../../common/screenplay/breakdown.ts";
import { useProductionStore } from "../stores/production.ts";

/** Brings the film's scenes, and who is in them, in step with the script. `typingAt` is the number of the heading
 *  under the cursor. */
export function takeInScenes(script: ScriptBlock[], typingAt?: number): void {
  const { scenes, characters, setScenes, updateCharacter } = useProductionStore.getState();
  const changes = deriveScenes(script, { scenes, characters }, typingAt);
  if (changes.scenes) setScenes(changes.scenes);
  for (const character of changes.characters) updateCharacter(character.id, { scenes: character.scenes });
}
