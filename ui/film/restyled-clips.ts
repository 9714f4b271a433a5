import { dayOf } from "../../common/words.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";

/** Puts a restyled clip among the film's videos, and answers its id. One that was found on the disk before anybody knew
 *  what it is gets its name. */
export function keepRestyledClip(clip: { name: string; filePath: string; duration: number }): string {
  const { videos, addVideo } = useImportedMediaStore.getState();
  const found = videos.find(({ filePath }) => fileName(filePath) === fileName(clip.filePath));
  if (!found) return addVideo({ ...clip, fileSize: 0 });
  useImportedMediaStore.setState({
    videos: videos.map((video) => (video === found ? { ...video, ...clip } : video)),
  });
  return found.id;
}

/** Takes in those that were paid for and that no record names: they came when nobody waited any more. */
export function joinRestyledClips(onDisk: readonly { filePath: string; duration: number }[]): void {
  const known = new Set(useImportedMediaStore.getState().videos.map(({ filePath }) => fileName(filePath)));
  for (const clip of onDisk) {
    if (known.has(fileName(clip.filePath))) continue;
    const madeAt = Number(/\d+/.exec(fileName(clip.filePath)!)?.[0]);
    keepRestyledClip({ ...clip, name: `Restyled ${dayOf(madeAt)}` });
  }
}

/** It has the time of its making, so no two are alike, and stays when the film moves to another folder. */
const fileName = (filePath: string) => filePath.split(/[/\\]/).at(-1);
