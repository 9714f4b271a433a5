import type { DirectorResult } from "../../common/direct/run.ts";
import { newId } from "../../common/identifiers.ts";
import type { Studio } from "../studio.ts";
import { adoptOrder } from "./ledger.ts";

/** While a take is filmed, its clips are known by their jobs. From its end on it waits in the ledger until a film is saved
 *  that has it, with all that only the run could tell of it. */
export function keepTake(studio: Studio, result: DirectorResult): void {
  const { videoPath, projectPath: film } = result;
  if (!videoPath) return;
  adoptOrder(studio, {
    ...{ id: newId("take"), kind: "take", place: videoPath, about: { result }, film },
    ...{ orderedAt: new Date(studio.clock.now()).toISOString(), folders: [], files: [videoPath] },
    answer: { success: true },
  });
}
