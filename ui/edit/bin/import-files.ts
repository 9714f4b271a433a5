import { bridge } from "../../bridge.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { whyNotKept } from "../../film/why-not-kept.ts";
import { pathsOfDroppedFiles } from "../../kit/dropped-files.ts";
import { durationOf } from "../../media/sound-file.ts";
import { projectToken } from "../../stores/film.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";

/** Copies videos and sounds into the film, and lays them in the bin one after the other. It fails with words for the
 *  film-maker. */
export async function importDroppedFilesToBin(files: Iterable<File>): Promise<void> {
  const film = projectToken();
  const paths = await pathsOfDroppedFiles(files);
  if (paths.length === 0) return;
  const answer = await bridge()!.importDroppedMedia(paths);
  if (!answer.success) throw new Error(whyNotKept(answer, "imported files"));
  const { videos, audios } = answer;
  if (videos.length + audios.length === 0) {
    throw new Error("Only videos (.mp4 .mov .webm .m4v) and sounds (.mp3 .wav .aac .m4a) can be imported.");
  }
  const { addVideo, addAudio } = useImportedMediaStore.getState();
  for (const [add, imported] of [[addVideo, videos] as const, [addAudio, audios] as const]) {
    for (const { name, filePath, fileSize } of imported) {
      const duration = await durationOf(filePath);
      await inItsFilm(film, () => void add({ name, filePath, fileSize, duration }));
    }
  }
}
