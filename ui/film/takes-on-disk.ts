import type { TakeRecord } from "../../common/takes.ts";
import { bridge } from "../bridge.ts";
import { ifSameProject, projectToken } from "../stores/film.ts";
import { saveTakesNow, useTakesStore } from "../stores/takes.ts";
import { joinSounds } from "./late-sounds.ts";
import { joinRestyledClips } from "./restyled-clips.ts";

/** Brings the open film's list of takes in line with the videos that are there. Many new ones take a while to measure,
 *  so the film is shown before, and they join the list as it is by then. A take goes only when its file was deleted. One
 *  that the window knew `before` gets its record back, or the clips that play it would be empty. */
export async function joinTakesOnDisk(projectName: string, before: readonly TakeRecord[]): Promise<void> {
  const film = projectToken();
  const scan = await bridge()
    ?.scanTakesFromDisk(projectName)
    .catch(() => null);
  if (!scan?.success) return;
  ifSameProject(film, () => {
    joinRestyledClips(scan.restyled ?? []);
    joinSounds(scan.sounds ?? []);
    const { takes } = useTakesStore.getState();
    const deleted = new Set(scan.deleted);
    const kept = takes.filter(({ metadata }) => !deleted.has(metadata?.filePath));
    const listed = new Set(takes.map(({ metadata }) => metadata?.filePath));
    const known = new Map(before.map((take) => [take.metadata?.filePath, take]));
    const found = scan.takes
      .filter(({ metadata }) => !listed.has(metadata.filePath))
      .map((take) => known.get(take.metadata.filePath) ?? take);
    if (found.length === 0 && kept.length === takes.length) return;
    useTakesStore.setState({ takes: [...kept, ...found] });
    saveTakesNow();
  });
}
