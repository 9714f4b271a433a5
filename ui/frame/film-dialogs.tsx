import { useEffect } from "react";
import { onStudioEvent } from "../bridge.ts";
import { CleanUpProjectDialog } from "../clean-up/clean-up-dialog.tsx";
import { useFilmStatus } from "../film/film-status.ts";
import { NewProjectDialog } from "../film/new-project-dialog.tsx";
import { RestoreBackupDialog } from "../restore/restore-backup-dialog.tsx";

/** The dialogs about the film as a whole. */
export function FilmDialogs() {
  const dialog = useFilmStatus((state) => state.dialog);
  useEffect(() => {
    const stops = [
      onStudioEvent("menu:restoreBackup", () => useFilmStatus.setState({ dialog: "restore a backup" })),
      onStudioEvent("menu:cleanUp", () => useFilmStatus.setState({ dialog: "clean up" })),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  const close = () => useFilmStatus.setState({ dialog: null });
  if (dialog === "new film") return <NewProjectDialog onClose={close} />;
  if (dialog === "restore a backup") return <RestoreBackupDialog onClose={close} />;
  if (dialog === "clean up") return <CleanUpProjectDialog onClose={close} />;
  return null;
}
