import type { Clip } from "../../../common/edit/timeline.ts";
import { recordWithId } from "../../../common/records.ts";
import { useComposeStore } from "../compose.ts";
import { useImportedMediaStore } from "../imported-media.ts";
import { useTakesStore } from "../takes.ts";

/** Where the file lies that a clip plays. Nothing when its take has left the film, or while a sound is being made. */
export function fileOfClip({ sourceType, sourceId }: Pick<Clip, "sourceType" | "sourceId">): string | null {
  if (sourceType === "take") return useTakesStore.getState().getTakeById(sourceId)?.metadata.filePath || null;
  const imported = useImportedMediaStore.getState();
  if (sourceType === "imported_video") return imported.getVideoById(sourceId)?.filePath || null;
  if (sourceType !== "audio") return null;
  if (/^(local:\/)?\//.test(sourceId)) return sourceId;
  const { musicTakes, sfxTakes } = useComposeStore.getState();
  const piece = recordWithId(musicTakes, sourceId) ?? recordWithId(sfxTakes, sourceId);
  return piece?.audioPath || imported.getAudioById(sourceId)?.filePath || null;
}
