import { type Failure, failure, type Result } from "../../../common/result.ts";
import { counted } from "../../../common/words.ts";
import { bridge } from "../../bridge.ts";
import { countMentions } from "../../film/mentions.ts";
import { reasonOf } from "../../film/save-film.ts";
import { confirmWithUser } from "../../kit/ask.tsx";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { keepThumbnail } from "./item-order.ts";
import type { LookbookEntry } from "./layout.ts";
import {
  expandLookbookEntry,
  forgetScenePicture,
  generalItem,
  itemKey,
  type LookbookItem,
  loadLookbookItemImages,
  loadLookbookSection,
  loadOwnSections,
  moveItemImage,
  useLookbook,
} from "./lookbook.ts";
import { keepSectionName, ownSectionId } from "./own-sections.ts";

/** Whatever changes the lookbook on the disk. What is shown is then read from there again. */

/** Where it is said why a section couldn't be made. */
export const newSection = "new section";

/** Makes an item, empty. */
export async function createLookbookItem(sectionId: string, name: string): Promise<boolean> {
  const isMade = await changeLookbook(sectionId, (about) =>
    bridge()!.renderCreateFolder({ section: sectionId, name }, about),
  );
  if (isMade) await loadLookbookSection(sectionId);
  return isMade;
}

/** Makes a section of the film's own. One that is there already only unfolds. */
export async function createOwnSection(name: string): Promise<boolean> {
  const id = ownSectionId(name);
  const isListed = () => useLookbook.getState().ownSections.some(({ key }) => key === id);
  if (!isListed()) {
    const film = projectToken();
    // Its first folder makes it exist, and is never shown.
    const isMade = await changeLookbook(newSection, (about) =>
      bridge()!.renderCreateFolder({ section: id, name: "_init" }, about),
    );
    if (!isMade) return false;
    keepSectionName(id, name);
    if (film === projectToken()) await loadOwnSections();
  }
  if (isListed()) expandLookbookEntry(id);
  return true;
}

/** Copies pictures into an item, which is made where it doesn't stand yet. */
export async function addToLookbookItem(
  sectionId: string,
  itemName: string,
  paths: readonly string[],
  onSaved?: (copy: string, original: string) => void,
): Promise<boolean> {
  const items = useLookbook.getState().items[sectionId];
  const isListed = items?.some(({ name }) => name === itemName);
  const areKept = await changeLookbook(isListed ? itemKey(sectionId, itemName) : sectionId, (about) =>
    changeEach(paths, async (srcPath) => {
      const picture = { srcPath, section: sectionId, folderName: itemName };
      const answer = await bridge()!.renderSaveToFolder(picture, about);
      if (answer.success) onSaved?.(answer.savedPath, srcPath);
      // A phone's photo becomes a JPEG, if it can be read.
      return answer.success && /\.hei[cf]$/i.test(answer.savedPath)
        ? { success: false, error: unreadable }
        : answer;
    }),
  );
  await (isListed ? loadLookbookItemImages(sectionId, itemName) : loadLookbookSection(sectionId));
  return areKept;
}

/** Makes a picture the item's first, and adds the others. One that lies in the item isn't copied again. */
export async function setLookbookThumbnail(
  sectionId: string,
  { name, images }: LookbookItem,
  paths: readonly string[],
): Promise<void> {
  const place = images.findIndex(({ path }) => path === paths[0]);
  if (place >= 0) {
    keepThumbnail(images[place]!.path);
    moveItemImage(sectionId, name, place, 0);
  }
  await addToLookbookItem(sectionId, name, place < 0 ? paths : paths.slice(1), (copy, original) => {
    if (original === paths[0]) keepThumbnail(copy);
  });
}

const unreadable = "One photo can't be read, so it isn't shown here. Save it as a JPEG and add that.";

/** A picture was let go on the head of an entry: it is kept with others that belong to no item yet. */
export async function dropImageOnLookbookSection(
  { key, sections: [section] }: LookbookEntry,
  picture: string | undefined,
): Promise<void> {
  if (!picture || !section) return;
  expandLookbookEntry(key);
  if (await addToLookbookItem(section.id, generalItem, [picture])) {
    fireWindowEvent("reference_image_dragged_to_lookbook");
  }
}

/** A picture was let go on an item, wherever it is shown. */
export async function dropImageOnLookbookItem(
  sectionId: string,
  itemName: string,
  picture: string | undefined,
): Promise<void> {
  if (!picture || !(await addToLookbookItem(sectionId, itemName, [picture]))) return;
  fireWindowEvent("reference_image_dragged_to_lookbook");
  if (sectionId !== "characters" && sectionId !== "actors") {
    expandLookbookEntry(sectionId);
    return;
  }
  fireWindowEvent("render_dragged_to_character_slot", { characterId: itemName });
  fireWindowEvent("actor_saved_to_library", { fromCreateTab: true });
}

/** Asks first where the film shows the photo. */
export async function deleteFromLookbookItem(
  sectionId: string,
  itemName: string,
  filePath: string,
): Promise<void> {
  const film = projectToken();
  const places = countMentions(filePath);
  const isAgreed = (where: string) =>
    confirmWithUser(`${where}, which would stay without it. Delete it all the same?`, "Delete");
  if (places > 0 && !(await isAgreed(`The film shows this photo in ${counted(places, "place")}`))) return;
  if (film !== projectToken()) return;

  await changeLookbook(itemKey(sectionId, itemName), async (about) => {
    const remove = (unlessPinned: boolean) =>
      bridge()!.renderDeleteFromFolder({ filePath, unlessPinned }, about);
    let deletion = await remove(places === 0);
    if (deletion.isPinned) {
      if (!(await isAgreed("A scene has this photo in its strips"))) return { success: true };
      deletion = await remove(false);
    }
    if (deletion.success) forgetScenePicture(filePath);
    return deletion;
  });
  await loadLookbookItemImages(sectionId, itemName);
}

/** Writes into the film that is open now. What goes wrong is said at the given place, until the next change there. */
export async function changeLookbook(
  at: string,
  change: (about: { projectPath: string | null }) => Promise<Result>,
): Promise<boolean> {
  const film = projectToken();
  if (useLookbook.getState().problem?.at === at) useLookbook.setState({ problem: null });
  const answer = await change({
    projectPath: useProjectStore.getState().currentProject?.path ?? null,
  }).catch(failure);
  if (!answer.success) {
    const message = problemFor(answer);
    ifSameProject(film, () => useLookbook.setState({ problem: { at, message } }));
  }
  return answer.success;
}

/** Says what to do next. */
export function problemFor({ error = "This could not be saved.", kind }: Failure): string {
  if (kind === "no open film") return "Save the film first: its pictures are kept beside it.";
  if (kind === "missing file") return "The file of this picture is no longer there. Choose another one.";
  return reasonOf({ error, kind });
}

/** Tries them all one after another, and tells of the first that failed. */
export async function changeEach(
  paths: readonly string[],
  change: (path: string) => Promise<Result>,
): Promise<Result> {
  let failed: Result | undefined;
  for (const path of paths) {
    const answer = await change(path).catch(failure);
    if (!answer.success) failed ??= answer;
  }
  return failed ?? { success: true };
}
