import { playableFile } from "../../common/takes.ts";
import { ifSameProject, projectToken } from "../stores/film.ts";
import { useTakesStore } from "../stores/takes.ts";
import { durationOf } from "./sound-file.ts";

/** Finds out how long a video from elsewhere is: the cut would show five seconds of a take without a length. */
export async function measureTake(takeId: string): Promise<void> {
  const film = projectToken();
  const { getTakeById, updateTake } = useTakesStore.getState();
  const file = playableFile(getTakeById(takeId));
  const duration = file ? await durationOf(file) : 0;
  ifSameProject(film, () => {
    const take = getTakeById(takeId);
    if (take && duration > 0) updateTake(takeId, { metadata: { ...take.metadata, duration } });
  });
}
