import type { ListedPicture } from "../../../bridge/contracts/create.ts";
import { failure, type Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { createStore } from "../../stores/create-store.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { inDisplayOrder, keptItemOrder, type LookbookItemOrder, withItemMoved } from "./item-order.ts";
import { lookbookFolders } from "./layout.ts";

/** An item of the lookbook: a place, a person or a mood, with its pictures. */
export interface LookbookItem {
  name: string;
  images: readonly ListedPicture[];
}

interface LookbookState {
  /** By section. One that wasn't read yet is missing. */
  items: Readonly<Record<string, readonly LookbookItem[]>>;
  order: LookbookItemOrder;
  /** The entries that are unfolded, by their keys. */
  expanded: ReadonlySet<string>;
  /** What went wrong last, and where on the screen it is said: a section, an item (`itemKey`) or a scene's bin. */
  problem: { at: string; message: string } | null;
}

const blank: LookbookState = { items: {}, order: {}, expanded: new Set(), problem: null };

/** The pictures of the open film, as the panel, the opened item and the Mirror show them. */
export const useLookbook = createStore<LookbookState>(() => blank);

export function itemKey(sectionId: string, itemName: string): string {
  return `${sectionId}:${itemName}`;
}

/** Begins anew with the film that is open now. */
export function openLookbook(): void {
  useLookbook.setState({ ...blank, order: keptItemOrder.read() });
  for (const { id } of lookbookFolders) void loadLookbookSection(id);
}

export function expandLookbookEntry(key: string, isExpanded = true): void {
  useLookbook.setState(({ expanded }) => ({
    expanded: isExpanded ? new Set([...expanded, key]) : new Set([...expanded].filter((one) => one !== key)),
  }));
}

export async function loadLookbookSection(sectionId: string): Promise<void> {
  const film = projectToken();
  const answer = await bridge()!
    .renderListFolders({ section: sectionId })
    .catch(() => null);
  if (!answer) return;
  const isStillOpen = ifSameProject(film, () => {
    const before = useLookbook.getState().items[sectionId] ?? [];
    const imagesOf = (name: string) => before.find((item) => item.name === name)?.images ?? [];
    setItems(
      sectionId,
      answer.folders.map(({ name }) => ({ name, images: imagesOf(name) })),
    );
  });
  if (!isStillOpen) return;
  await Promise.all(answer.folders.map(({ name }) => loadLookbookItemImages(sectionId, name)));
}

export async function loadLookbookItemImages(sectionId: string, itemName: string): Promise<void> {
  const film = projectToken();
  const answer = await bridge()!
    .renderListFolderImages({ section: sectionId, folderName: itemName })
    .catch(() => null);
  if (answer) ifSameProject(film, () => setImages(sectionId, itemName, answer.images));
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
  const item = useLookbook.getState().items[sectionId]?.find(({ name }) => name === itemName);
  const moved = item?.images[from];
  if (!moved || from === to) return;
  setImages(sectionId, itemName, item.images.toSpliced(from, 1).toSpliced(to, 0, moved));
}

/** Makes an item, empty. */
export async function createLookbookItem(sectionId: string, name: string): Promise<boolean> {
  const isMade = await changeLookbook(sectionId, (about) =>
    bridge()!.renderCreateFolder({ section: sectionId, name }, about),
  );
  if (isMade) await loadLookbookSection(sectionId);
  return isMade;
}

/** Copies pictures into an item, which is made where it doesn't stand yet. */
export async function addToLookbookItem(
  sectionId: string,
  itemName: string,
  paths: readonly string[],
): Promise<boolean> {
  let areAllKept = true;
  for (const srcPath of paths) {
    const picture = { srcPath, section: sectionId, folderName: itemName };
    const isKept = await changeLookbook(itemKey(sectionId, itemName), (about) =>
      bridge()!.renderSaveToFolder(picture, about),
    );
    areAllKept &&= isKept;
  }
  const isListed = useLookbook.getState().items[sectionId]?.some(({ name }) => name === itemName);
  await (isListed ? loadLookbookItemImages(sectionId, itemName) : loadLookbookSection(sectionId));
  return areAllKept;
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
    const message = answer.error ?? "This could not be saved.";
    ifSameProject(film, () => useLookbook.setState({ problem: { at, message } }));
  }
  return answer.success;
}

function setItems(sectionId: string, items: readonly LookbookItem[]): void {
  useLookbook.setState((state) => ({ items: { ...state.items, [sectionId]: items } }));
}

function setImages(sectionId: string, itemName: string, images: readonly ListedPicture[]): void {
  const items = useLookbook.getState().items[sectionId] ?? [];
  setItems(
    sectionId,
    items.map((item) => (item.name === itemName ? { name: itemName, images } : item)),
  );
}
