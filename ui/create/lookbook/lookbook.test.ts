/*
 * Tests the lookbook's store and the functions that change it against a fake window, whose
 * `answers` stand for the disk by channel and whose `requests` record what was asked. The store
 * lives as long as the module and isn't emptied between tests, so each test first reads its
 * section anew or opens the lookbook. Several answers are functions over a list that the test goes
 * on changing, which lets a later read find what was saved before.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { addToLookbookItem, createOwnSection, setLookbookThumbnail } from "./change-lookbook.ts";
import {
  loadLookbookItemImages,
  loadLookbookSection,
  moveItemImage,
  openLookbook,
  useLookbook,
} from "./lookbook.ts";

afterEach(() => vi.unstubAllGlobals());

/**
 * Builds an answer to the listing of a folder: `images("a.jpg")` holds one picture with the name
 * `a.jpg` and the path `/a.jpg`.
 */
const images = (...names: string[]) => ({ images: names.map((name) => ({ name, path: `/${name}` })) });
/**
 * Each item as its name followed by those of its pictures, such as `["Lamp", "a.jpg"]`. Undefined
 * as long as the section wasn't read.
 */
const itemsOf = (section: string) =>
  useLookbook.getState().items[section]?.map(({ name, images }) => [name, ...images.map(({ name }) => name)]);

test("a hundred items are drawn twice, and neither a late answer nor a second look takes back what the user did", async () => {
  const { answers } = openFakeWindow();
  const names = Array.from({ length: 100 }, (_, index) => `Item ${index}`);
  answers["render:list-folders"] = { folders: names.map((name) => ({ name, path: `/${name}` })) };
  // Held back by the test. The second drawing waits for the pictures of all hundred items, so it
  // can't come before this one is resolved.
  const lastAnswer = Promise.withResolvers<object>();
  // The empty folder name asks for pictures lying loose in the section. There are none, or
  // "General" would be a hundred and first item.
  answers["render:list-folder-images"] = ({ folderName }: { folderName: string }) =>
    folderName === "Item 99" ? lastAnswer.promise : images(...(folderName ? ["old.jpg"] : []));

  const drawn = vi.fn();
  const stop = useLookbook.subscribe(drawn);
  const loaded = loadLookbookSection("props");
  // The first drawing has the names alone, without pictures.
  await vi.waitFor(() => expect(itemsOf("props")).toHaveLength(100));
  answers["render:list-folder-images"] = images("old.jpg", "dropped.jpg");
  // Replaces Item 0 in the store while the section is still loading. The loader then no longer
  // finds the object it had listed and keeps the newer one, though its own answer knows just
  // `old.jpg`.
  await loadLookbookItemImages("props", "Item 0");
  // Forgets the drawings so far, so that the single call expected below is the one that brings the
  // pictures of all the other items.
  drawn.mockClear();
  lastAnswer.resolve(images("old.jpg"));
  await loaded;
  expect(drawn).toHaveBeenCalledOnce();
  expect(itemsOf("props")?.slice(0, 2)).toEqual([
    ["Item 0", "old.jpg", "dropped.jpg"],
    ["Item 1", "old.jpg"],
  ]);
  stop();

  moveItemImage("props", "Item 0", 1, 0);
  // The disk lists the same two pictures in its old order. As none came or went, the item stays as
  // the user arranged it.
  await loadLookbookItemImages("props", "Item 0");
  expect(itemsOf("props")?.[0]).toEqual(["Item 0", "dropped.jpg", "old.jpg"]);
});

test("pictures that were saved into a section lie with those that were dropped on its head", async () => {
  const { answers } = openFakeWindow();
  const folders = [{ name: "Lamp", path: "/Lamp" }];
  answers["render:list-folders"] = { folders };
  const saved: Record<string, string[]> = { Lamp: ["lamp.jpg"], "": ["saved.jpg"] };
  answers["render:list-folder-images"] = ({ folderName }: { folderName: string }) =>
    images(...(saved[folderName] ?? []));
  await loadLookbookSection("props");
  // No folder is called "General" yet. The item is there because of the loose picture, and comes
  // after the real folders.
  expect(itemsOf("props")).toEqual([
    ["Lamp", "lamp.jpg"],
    ["General", "saved.jpg"],
  ]);
  // Now the folder exists as well. The name must still appear once, with the folder's own pictures
  // before the loose ones.
  folders.unshift({ name: "General", path: "/General" });
  saved.General = ["dropped.jpg"];
  await loadLookbookSection("props");
  expect(itemsOf("props")?.[0]).toEqual(["General", "dropped.jpg", "saved.jpg"]);
});

test("a photo that was set as thumbnail comes first, also the next day, and isn't copied twice", async () => {
  const { answers, requests } = openFakeWindow();
  const saved = ["a.jpg", "b.jpg"];
  // Opening the lookbook further down reads all sections, so those other than `props` have to
  // answer with nothing.
  answers["render:list-folders"] = ({ section }: { section: string }) => ({
    folders: section === "props" ? [{ name: "Lamp", path: "/Lamp" }] : [],
  });
  answers["render:list-folder-images"] = ({ folderName }: { folderName: string }) =>
    images(...(folderName ? saved : []));
  answers["render:save-to-folder"] = ({ srcPath }: { srcPath: string }) => {
    saved.push(`saved-${srcPath.slice(1)}`);
    return { success: true, savedPath: `/saved-${srcPath.slice(1)}` };
  };
  await loadLookbookSection("props");
  // A function, because a change puts a new object in the item's place: the second call below
  // needs the item with the pictures that the first one added.
  const lamp = () => useLookbook.getState().items.props![0]!;
  await setLookbookThumbnail("props", lamp(), ["/new.jpg", "/more.jpg"]);
  await setLookbookThumbnail("props", lamp(), ["/b.jpg"]);
  // The latest thumbnail leads, the earlier one follows, and the rest keep the order of the disk.
  const arranged = [["Lamp", "b.jpg", "saved-new.jpg", "a.jpg", "saved-more.jpg"]];
  expect(itemsOf("props")).toEqual(arranged);
  // Two for the first call and none for the second, as `/b.jpg` already lay in the item.
  expect(requests.filter(({ channel }) => channel === "render:save-to-folder")).toHaveLength(2);
  // Empties the store and reads again. The order can therefore come only from what was kept
  // outside it.
  openLookbook();
  await vi.waitFor(() => expect(itemsOf("props")).toEqual(arranged));
});

test("one photo that can't be copied doesn't keep the others out, and is spoken of", async () => {
  const { answers, requests } = openFakeWindow();
  answers["render:list-folders"] = { folders: [{ name: "Lamp", path: "/Lamp" }] };
  answers["render:list-folder-images"] = images();
  answers["render:save-to-folder"] = ({ srcPath }: { srcPath: string }) =>
    srcPath === "/gone.jpg" ? { success: false, kind: "disk full" } : { success: true, savedPath: srcPath };
  await loadLookbookSection("props");
  expect(await addToLookbookItem("props", "Lamp", ["/1.jpg", "/gone.jpg", "/2.jpg"])).toBe(false);
  // The third photo is asked for too, although the second one failed.
  expect(requests.filter(({ channel }) => channel === "render:save-to-folder")).toHaveLength(3);
  expect(useLookbook.getState().problem).toEqual({ at: "props:Lamp", message: "The disk is full." });
  // It is kept, but nobody will see it.
  expect(await addToLookbookItem("props", "Lamp", ["/odd.HEIC"])).toBe(false);
  expect(useLookbook.getState().problem?.message).toMatch(/can't be read/);
});

test("a section of one's own keeps its name as it was typed, and isn't made twice", async () => {
  const { answers, requests } = openFakeWindow();
  const folders: object[] = [];
  // The empty section name asks for the folders of the film itself, among which the user's own
  // sections are found.
  answers["render:list-folders"] = ({ section }: { section: string }) => ({
    folders: section ? [] : folders,
  });
  answers["render:create-folder"] = ({ section }: { section: string }) => {
    folders.push({ name: section, path: `/${section}` });
    return { success: true, path: "" };
  };
  openLookbook();
  expect(await createOwnSection("VFX plates")).toBe(true);
  // Differs from the first name only in case and spaces, and so means the same section. It still
  // counts as success, without a second folder being made.
  expect(await createOwnSection("vfx  Plates")).toBe(true);
  expect(requests.filter(({ channel }) => channel === "render:create-folder")).toHaveLength(1);
  const { ownSections, expanded } = useLookbook.getState();
  expect(ownSections.map(({ label }) => label)).toEqual(["VFX plates"]);
  // The new section is unfolded under its key, and nothing else is.
  expect([...expanded]).toEqual(["custom-vfx-plates"]);
});
