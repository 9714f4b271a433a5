import type { ListedPicture } from "../../../bridge/contracts/create.ts";
import { takeOver } from "../../../common/records.ts";
import { failure, type Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { reasonOf } from "../../film/save-film.ts";
import { createStore } from "../../stores/create-store.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { inDisplayOrder, keptItemOrder, type LookbookItemOrder, withItemMoved } from "./item-order.ts";
import { type LookbookEntry, lookbookFolders } from "./layout.ts";
import { keepSectionName, ownSectionId, ownSectionsAmong } from "./own-sections.ts";
import type { LookbookSceneBins } from "./scene-pictures.ts";

/** An item of the lookbook: a place, a person or a mood, with its pictures. */
export interface LookbookItem {
  name: string;
  images: readonly ListedPicture[];
}

interface LookbookState {
  /** By section. One that wasn't read yet is missing. */
  items: Readonly<Record<string, readonly LookbookItem[]>>;
  /** The sections that the user made for this film. */
  ownSections: readonly LookbookEntry[];
  order: LookbookItemOrder;
  /** The pictures of scenes, by their numbers. Those of a scene are read when it is first opened. */
  scenes: Readonly<Record<number, LookbookSceneBins>>;
  /** The entries that are unfolded, by their keys. */
  expanded: ReadonlySet<string>;
  /** What went wrong last, and where on the screen it is said: a section, an item (`itemKey`) or a scene's bin. */
  problem: { at: string; message: string } | null;
}

/** Where it is said why a section couldn't be made. */
export const newSection = "new section";

const blank: LookbookState = {
  items: {},
  ownSections: [],
  order: {},
  scenes: {},
  expanded: new Set(),
  problem: null,
};

/** The pictures of the open film, as the panel, the opened item and the Mirror show them. */
export const useLookbook = createStore<LookbookState>(() => blank);

export function itemKey(sectionId: string, itemName: string): string {
  return `${sectionId}:${itemName}`;
}

/** Begins anew with the film that is open now. */
export function openLookbook(): void {
  useLookbook.setState({ ...blank, order: keptItemOrder.read() });
  for (const { id } of lookbookFolders) void loadLookbookSection(id);
  void loadOwnSections();
}

export function expandLookbookEntry(key: string, isExpanded = true): void {
  useLookbook.setState(({ expanded }) => ({
    expanded: isExpanded ? new Set([...expanded, key]) : new Set([...expanded].filter((one) => one !== key)),
  }));
}

/** Draws a section twice, with its items and with their pictures, however many these are. */
export async function loadLookbookSection(sectionId: string): Promise<void> {
  const film = projectToken();
  const folders = await foldersIn(sectionId);
  if (!folders) return;
  const before = itemsOf(sectionId);
  const listed = folders.map((name) => before.find((item) => item.name === name) ?? { name, images: [] });
  if (!ifSameProject(film, () => setItems(sectionId, listed))) return;

  const answers = await Promise.all(folders.map((name) => imagesOf(sectionId, name)));
  ifSameProject(film, () =>
    setItems(
      sectionId,
      itemsOf(sectionId).map((item) => {
        const place = listed.indexOf(item);
        // What has changed meanwhile is newer than these answers.
        return place < 0 ? item : withListed(item, answers[place]);
      }),
    ),
  );
}

export async function loadLookbookItemImages(sectionId: string, itemName: string): Promise<void> {
  const film = projectToken();
  const images = await imagesOf(sectionId, itemName);
  ifSameProject(film, () => changeItem(sectionId, itemName, (item) => withListed(item, images)));
}

async function loadOwnSections(): Promise<void> {
  const film = projectToken();
  const folders = await foldersIn("");
  if (!folders) return;
  const ownSections = ownSectionsAmong(folders);
  if (!ifSameProject(film, () => useLookbook.setState({ ownSections }))) return;
  await Promise.all(ownSections.map(({ key }) => loadLookbookSection(key)));
}

async function foldersIn(section: string): Promise<string[] | undefined> {
  const answer = await bridge()!
    .renderListFolders({ section })
    .catch(() => null);
  return answer?.folders.map(({ name }) => name);
}

async function imagesOf(section: string, folderName: string): Promise<ListedPicture[] | undefined> {
  const answer = await bridge()!
    .renderListFolderImages({ section, folderName })
    .catch(() => null);
  return answer?.images;
}

/** The items of a section as they stand on the screen. */
export function useLookbookItems(sectionId: string): LookbookItem[] {
  const items = useLookbook((state) => state.items[sectionId]);
  const order = useLookbook((state) => state.order);
  const scenes = useProductionStore((state) => state.scenes);
  return inDisplayOrder(items ?? [], sectionId, order, scenes);
}

export function orderedLookbookItems(sectionId: string): LookbookItem[] {
  const { items, order } = useLookbook.getState();
  return inDisplayOrder(items[sectionId] ?? [], sectionId, order, useProductionStore.getState().scenes);
}

export function moveLookbookItem(sectionId: string, dragged: string, target: string): void {
  const order = withItemMoved(
    keptItemOrder.read(),
    sectionId,
    orderedLookbookItems(sectionId),
    dragged,
    target,
  );
  keptItemOrder.write(order);
  useLookbook.setState({ order });
}

/** For this visit only: the disk knows no order. */
export function moveItemImage(sectionId: string, itemName: string, from: number, to: number): void {
  changeItem(sectionId, itemName, (item) => {
    const moved = item.images[from];
    if (!moved || from === to) return item;
    return { ...item, images: item.images.toSpliced(from, 1).toSpliced(to, 0, moved) };
  });
}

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
): Promise<boolean> {
  const isListed = itemsOf(sectionId).some(({ name }) => name === itemName);
  const areKept = await changeLookbook(isListed ? itemKey(sectionId, itemName) : sectionId, (about) =>
    forEach(paths, (srcPath) =>
      bridge()!.renderSaveToFolder({ srcPath, section: sectionId, folderName: itemName }, about),
    ),
  );
  await (isListed ? loadLookbookItemImages(sectionId, itemName) : loadLookbookSection(sectionId));
  return areKept;
}

/** A picture was let go on the head of an entry: it is kept with others that belong to no item yet. */
export async function dropImageOnLookbookSection(
  { key, sections: [section] }: LookbookEntry,
  picture: string | undefined,
): Promise<void> {
  if (!picture || !section) return;
  expandLookbookEntry(key);
  if (await addToLookbookItem(section.id, "General", [picture])) {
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

export async function deleteFromLookbookItem(
  sectionId: string,
  itemName: string,
  filePath: string,
): Promise<void> {
  await changeLookbook(itemKey(sectionId, itemName), (about) =>
    bridge()!.renderDeleteFromFolder({ filePath }, about),
  );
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
    const message = problemFor(answer.error);
    ifSameProject(film, () => useLookbook.setState({ problem: { at, message } }));
  }
  return answer.success;
}

function problemFor(error = "This could not be saved."): string {
  if (error === "No project open") return "Save the film first: its pictures are kept beside it.";
  if (/^Source (file )?not found$/.test(error)) {
    return "The file of this picture is no longer there. Choose another one.";
  }
  return reasonOf(error);
}

/** Tries them all one after another, and tells of the first that failed. */
export async function forEach(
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

function itemsOf(sectionId: string): readonly LookbookItem[] {
  return useLookbook.getState().items[sectionId] ?? [];
}

function setItems(sectionId: string, next: readonly LookbookItem[]): void {
  const { items } = useLookbook.getState();
  const before = items[sectionId];
  const after = before ? takeOver(before, next) : next;
  if (after !== before) useLookbook.setState({ items: { ...items, [sectionId]: after } });
}

function changeItem(sectionId: string, itemName: string, change: (item: LookbookItem) => LookbookItem): void {
  const items = itemsOf(sectionId);
  setItems(
    sectionId,
    items.map((item) => (item.name === itemName ? change(item) : item)),
  );
}

/** The item as the disk has it. Where no picture came or went it stays the same, in the user's order, and its card
 *  isn't drawn again. */
function withListed(item: LookbookItem, images: readonly ListedPicture[] | undefined): LookbookItem {
  if (!images) return item;
  const paths = new Set([...item.images, ...images].map(({ path }) => path));
  const isAsBefore = paths.size === images.length && paths.size === item.images.length;
  return isAsBefore ? item : { ...item, images };
}
