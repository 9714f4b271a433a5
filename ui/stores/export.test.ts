/*
 * Takes one export through the store and checks that opening the dialog again wipes its settings
 * and progress.
 */
import { expect, test } from "vitest";
import { useExportStore } from "./export.ts";

test("each export starts from the default settings and no progress", () => {
  // A snapshot: its methods still act on the store, while its settings and progress stay the first
  // ones, to be compared at the end.
  const fresh = useExportStore.getState();
  fresh.openDialog("seq_1");
  fresh.updateSettings({ quality: "small" });
  fresh.startExport();
  fresh.updateProgress({ progress: 40, currentFrame: 12 });
  expect(useExportStore.getState().progress).toMatchObject({ isExporting: true, progress: 40 });
  fresh.closeDialog();
  expect(useExportStore.getState()).toMatchObject({ isDialogOpen: false, exportingSequenceId: null });

  fresh.openDialog("seq_2");
  const { isDialogOpen, exportingSequenceId, settings, progress } = useExportStore.getState();
  expect([isDialogOpen, exportingSequenceId]).toEqual([true, "seq_2"]);
  expect([settings, progress]).toEqual([fresh.settings, fresh.progress]);
});
