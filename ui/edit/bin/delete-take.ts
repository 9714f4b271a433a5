import type { TakeRecord } from "../../../common/takes.ts";
import { sentences } from "../../../common/words.ts";
import { deletableTake, deleteCleanupItems } from "../../film/delete-items.ts";
import { wordsAboutCut } from "../../film/in-your-cut.ts";
import { ask, tellUser } from "../../kit/ask.tsx";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { takeName } from "../../stores/timeline/source-clip.ts";

/** Deletes a take and its video, once the user has said so. */
export async function deleteTake(take: TakeRecord): Promise<void> {
  const answer = await ask({
    type: "warning",
    message: "Delete Take?",
    detail: sentences(
      `${takeName(take)} will be removed from the project and deleted from disk.`,
      wordsAboutCut([take.id]),
      "This can't be undone.",
    ),
    buttons: ["Delete", "Cancel"],
    defaultId: 1,
    cancelId: 1,
  });
  if (answer !== 0) return;
  const [reason] = await deleteCleanupItems([deletableTake(take)]);
  if (reason) return tellUser("The take could not be deleted.", reason);
  const { selectedSourceClipId, setSelectedSourceClip } = useMediaBinStore.getState();
  if (selectedSourceClipId === take.id) setSelectedSourceClip(null);
}
