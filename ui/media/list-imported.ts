import type { ImportedFiles } from "../../bridge/contracts/project.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { durationOf } from "./sound-file.ts";

/** Lists what was copied into a film. `film` is the `projectToken()` of when it was brought in: another one may be open by
 *  now. */
export async function listImported(film: string | null, { videos, audios }: ImportedFiles): Promise<void> {
  const { addVideo, addAudio } = useImportedMediaStore.getState();
  for (const [add, imported] of [[addVideo, videos] as const, [addAudio, audios] as const]) {
    for (const { name, filePath, fileSize } of imported) {
      const duration = await durationOf(filePath);
      await inItsFilm(film, () => void add({ name, filePath, fileSize, duration }));
    }
  }
}
