import type { ListedPicture } from "../../../bridge/contracts/create.ts";
import { takeOver } from "../../../common/records.ts";
import { bridge } from "../../bridge.ts";
import { createStore } from "../../stores/create-store.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import {
  inDisplayOrder,
  keptItemOrder,
  type LookbookItemOrder,
  thumbnailsFirst,
  withItemMoved,
} from "./item-order.ts";
import { type LookbookEntry, lookbookFolders } from "./layout.ts";
import { ownSectionsAmong } from "./own-sections.ts";
import type { LookbookSceneBins } from "./scene-pictures.ts";

/** An item of the lookbook: a place, a person or a mood, with its pictures. */
export interface LookbookItem {
  name: string;
  images: readonly ListedPicture[];
}

/** An item that is opened in the middle of the room. */
export interface LookbookElement {
  sectionId: string;
  /** The section's name. */
  label: string;
  name: string;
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

/** The item of each section for pictures that belong to no other one yet. */
export const generalItem = "General";

export function itemKey(sectionId: string, itemName: string): string {
  return `${sectionId}:${itemName}`;
}

/** Begins anew with the film that is open now. Gives the way to close it: what was unfolded before would else be drawn
 *  for a moment when the room is entered again. */
export function openLookbook(): () => void {
  useLookbook.setState({ ...blank, order: keptItemOrder.read() });
  for (const { id } of lookbookFolders) void loadLookbookSection(id);
  void loadOwnSections();
  return () => useLookbook.setState(blank);
}

export function expandLookbookEntry(key: string, isExpanded = true): void {
  useLookbook.setState(({ expanded }) => ({
    expanded: isExpanded ? new Set([...expanded, key]) : new Set([...expanded].filter((one) => one !== key)),
  }));
}

/** Draws a section twice, with its items and with their pictures, however many these are. */
export async function loadLookbookSection(sectionId: string): Promise<void> {
  const film = projectToken();
  const names = await itemsIn(sectionId);
  if (!names) return;
  const before = itemsOf(sectionId);
  const listed = names.map((name) => before.find((item) => item.name === name) ?? { name, images: [] });
  if (!ifSameProject(film, () => setItems(sectionId, listed))) return;

  const answers = await Promise.all(names.map((name) => imagesOf(sectionId, name)));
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

export async function loadOwnSections(): Promise<void> {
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

/** What was saved into a section without a word about its item lies loose there, and is shown with what was dropped on
 *  the section's head. */
async function itemsIn(section: string): Promise<string[] | undefined> {
  const [folders, loose] = await Promise.all([foldersIn(section), picturesIn(section, "")]);
  return folders && loose?.length ? [...new Set([...folders, generalItem])] : folders;
}

async function imagesOf(section: string, itemName: string): Promise<ListedPicture[] | undefined> {
  const folders = itemName === generalItem ? [itemName, ""] : [itemName];
  const [own, loose = []] = await Promise.all(folders.map((folder) => picturesIn(section, folder)));
  return own && thumbnailsFirst([...own, ...loose]);
}

async function picturesIn(section: string, folderName: string): Promise<ListedPicture[] | undefined> {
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

/** The pictures of an item that may be gone. */
export function useItemImages({ sectionId, name }: Pick<LookbookElement, "sectionId" | "name">) {
  return useLookbook(({ items }) => items[sectionId]?.find((item) => item.name === name)?.images ?? none);
}

const none: readonly ListedPicture[] = [];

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

/** The picture is gone from the disk, and so from the strips of scenes. */
export function forgetScenePicture(picture: string): void {
  const without = (paths: readonly string[]) => paths.filter((path) => path !== picture);
  useLookbook.setState(({ scenes }) => ({
    scenes: mapped(scenes, (bins) => mapped(bins, without)),
  }));
}

function mapped<Key extends string | number, Value>(
  record: Readonly<Record<Key, Value>>,
  change: (value: Value) => Value,
): Record<Key, Value> {
  const entries = Object.entries<Value>(record).map(([key, value]) => [key, change(value)]);
  return Object.fromEntries(entries);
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
