/*
 * Reads the pictures of scenes over the bridge into the lookbook store, and adds new ones. Opening
 * a scene reads it the first time; an addition is sent over the bridge and followed by a fresh
 * read, so the store shows what was answered rather than what was hoped for. Errors are stored
 * under the key of the scene or the bin they belong to, where `Problem` picks them up.
 */
import type { SceneBinImages } from "../../../bridge/contracts/pictures.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { messageOf } from "../../../common/result.ts";
import { isSameName } from "../../../common/screenplay/names.ts";
import { bridge } from "../../bridge.ts";
import type { IconName } from "../../kit/icon.tsx";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { changeEach, changeLookbook } from "./change-lookbook.ts";
import { expandLookbookEntry, useLookbook } from "./lookbook.ts";

/** What a scene's pictures are kept for, in the order in which they are shown. `list` is their name in what the disk
 *  answers. */
export const sceneBins = [
  { id: "location", list: "locations", label: "Location", icon: "home" },
  { id: "actors", list: "actors", label: "Characters & Actors", icon: "user" },
  { id: "keyframes", list: "keyframes", label: "Opening Frame", icon: "image" },
  { id: "storyboards", list: "storyboards", label: "Storyboard", icon: "fit" },
] as const satisfies { id: string; list: keyof SceneBinImages; label: string; icon: IconName }[];

/**
 * Derived from the table, so a row added there adds a bin to these types and to `binsOf`.
 */
export type SceneBinId = (typeof sceneBins)[number]["id"];

export type LookbookSceneBins = Readonly<Record<SceneBinId, readonly string[]>>;

type Scene = Pick<SceneRecord, "number" | "location">;

/** Names a scene where it folds, and where it is said what went wrong. */
export function sceneEntryKey({ number }: Pick<Scene, "number">): string {
  return `scenes:${number}`;
}

export function sceneBinKey(scene: Pick<Scene, "number">, bin: SceneBinId): string {
  // Scene 2 and "actors" give "scenes:2:actors".
  return `${sceneEntryKey(scene)}:${bin}`;
}

/** Reads a scene's pictures the first time only. */
export function openScene(scene: Scene, isOpen: boolean): void {
  expandLookbookEntry(sceneEntryKey(scene), isOpen);
  // An entry in the store counts as read, even if its bins are empty.
  if (isOpen && !useLookbook.getState().scenes[scene.number]) void loadSceneBins(scene);
}

async function loadSceneBins(scene: Scene): Promise<void> {
  // Taken before the wait, so that `ifSameProject` can hold the answer against the film that is
  // open when it comes.
  const film = projectToken();
  // A failed request becomes a value here rather than a rejection, as `openScene` doesn't wait for
  // the result.
  const found: { bins?: SceneBinImages; problem?: string } = await bridge()!
    .binListSceneImages({ sceneNumber: scene.number })
    .then(
      (bins) => ({ bins }),
      (error) => ({ problem: messageOf(error) }),
    );
  // A failed read fills the scene's entry too, with empty bins, which ends the spinner. A good
  // read leaves the problem alone: it may follow an addition that failed, whose message has to
  // stay in view.
  ifSameProject(film, () =>
    useLookbook.setState(({ scenes, problem }) => ({
      scenes: { ...scenes, [scene.number]: binsOf(found.bins) },
      problem: found.problem ? { at: sceneEntryKey(scene), message: found.problem } : problem,
    })),
  );
}

function binsOf(images: SceneBinImages | undefined): LookbookSceneBins {
  // A Set made of undefined is empty, so a missing list gives an empty bin. ["/a.jpg", "/a.jpg"]
  // gives one path, at its first position.
  const bins = sceneBins.map(({ id, list }) => [id, [...new Set(images?.[list])]]);
  return Object.fromEntries(bins);
}

/** Notes pictures in a scene's bin. They stay where they are. */
export async function addToSceneBin(
  scene: Scene,
  bin: SceneBinId,
  paths: readonly string[],
): Promise<boolean> {
  const { number: sceneNumber, location: locationName } = scene;
  const areAllAdded = await changeLookbook(sceneBinKey(scene, bin), (about) =>
    changeEach(paths, (srcPath) =>
      bridge()!.binSaveSceneImage({ sceneNumber, category: bin, srcPath, locationName }, about),
    ),
  );
  // Read again even if not all were added, since some of several pictures may be in.
  const changed = bin === "location" ? loadedScenesAt(scene) : [scene];
  await Promise.all(changed.map(loadSceneBins));
  return areAllAdded;
}

/** Scenes that play at one place share its pictures. */
function loadedScenesAt(scene: Scene): Scene[] {
  const { scenes: loaded } = useLookbook.getState();
  const others = useProductionStore
    .getState()
    .scenes.filter(
      ({ number, location }) =>
        isSameName(location, scene.location) && number !== scene.number && loaded[number],
    );
  // The scene itself comes first, loaded or not; the filter leaves it out by its number, so it
  // isn't read twice. Other scenes that aren't loaded yet are read when they are opened.
  return [scene, ...others];
}

export async function dropImageOnSceneBin(
  scene: Scene,
  bin: SceneBinId,
  picture: string | undefined,
): Promise<void> {
  // An empty drop and a failed addition both end here, so the event below tells only of pictures
  // that were added.
  if (!picture || !(await addToSceneBin(scene, bin, [picture]))) return;
  if (bin === "location") fireWindowEvent("location_dragged_to_scene");
}
