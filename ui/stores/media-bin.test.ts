/*
 * Checks the source viewer's marks and the folders of the bin; both tests share one store, which
 * is not reset between them.
 */
import { expect, test } from "vitest";
import { useMediaBinStore } from "./media-bin.ts";

const bin = () => useMediaBinStore.getState();

test("another clip in the source viewer starts without marks", () => {
  bin().setSelectedSourceClip("a");
  bin().setInPoint(1);
  bin().setOutPoint(2);
  bin().setViewerMode("program");
  // The viewer was on the program, so this shows that choosing a clip also switches it back to the
  // source.
  bin().setSelectedSourceClip("b");
  expect(bin()).toMatchObject({ viewerMode: "source", inPoint: null, outPoint: null });
});

test("a folder holds a take once", () => {
  const best = bin().createFolder("Best");
  const other = bin().createFolder("Other");
  bin().addTakeToFolder("t1", best);
  bin().addTakeToFolder("t1", best);
  bin().renameFolder(best, "The best");
  bin().toggleFolderCollapse(best);
  bin().toggleFolderCollapse(other);
  // The second toggle opens the folder again, which leaves only the first one collapsed.
  bin().toggleFolderCollapse(other);
  expect(bin().folders).toMatchObject([
    { name: "The best", takeIds: ["t1"], isAutoCreated: false },
    { id: other },
  ]);
  expect([...bin().collapsedFolders]).toEqual([best]);
  bin().removeTakeFromFolder("t1", best);
  bin().deleteFolder(other);
  expect(bin().folders).toMatchObject([{ id: best, takeIds: [] }]);
});
