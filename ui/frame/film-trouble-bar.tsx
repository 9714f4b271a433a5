import { offerBackups } from "../film/film-commands.ts";
import { endTrouble, type FilmTrouble, useFilmStatus } from "../film/film-status.ts";
import { saveProject, saveProjectAs } from "../film/save-film.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import styles from "./film-trouble-bar.module.css";

/** Says that the film could not be saved or opened, and what can be done about it. */
export function FilmTroubleBar() {
  const trouble = useFilmStatus((state) => state.trouble);
  const isSaving = useFilmStatus((state) => state.isSaving);
  if (!trouble) return null;
  return (
    <div className={styles.bar} role="alert">
      <Icon name="warning" />
      <p>
        <b>{trouble.title}.</b> {trouble.reason}
      </p>
      <WaysOut way={trouble.way} isSaving={isSaving} />
      <IconButton icon="close" size="small" label="Dismiss" onClick={endTrouble} />
    </div>
  );
}

function WaysOut({ way, isSaving }: { way: FilmTrouble["way"]; isSaving: boolean }) {
  if (way === "restore a backup") {
    return (
      <Button size="small" onClick={offerBackups}>
        Restore from Backup…
      </Button>
    );
  }
  if (way === "none") return null;
  return (
    <>
      {way === "save elsewhere" && (
        <Button size="small" waiting={isSaving} onClick={saveProject}>
          Try Again
        </Button>
      )}
      <Button size="small" disabled={isSaving} onClick={saveProjectAs}>
        Save As…
      </Button>
    </>
  );
}
