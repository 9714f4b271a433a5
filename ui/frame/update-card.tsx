import { useEffect, useState } from "react";
import { createPortal } from "react-dom";
import type { UpdateInfo } from "../../bridge/contracts/shell.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { keepWork } from "../film/save-film.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { inLayer } from "../kit/layers.ts";
import styles from "./update-card.module.css";

/** Tells that a new version is on its way or ready, and starts it when the user wants. */
export function UpdateCard() {
  const [available, setAvailable] = useState<UpdateInfo>();
  const [downloaded, setDownloaded] = useState<UpdateInfo>();
  const [isDismissed, setDismissed] = useState(false);
  const [isInstalling, setInstalling] = useState(false);

  useEffect(() => {
    const hear = (keep: (update: UpdateInfo) => void) => (update: UpdateInfo) => {
      keep(update);
      setDismissed(false);
      setInstalling(false);
    };
    const stops = [
      onStudioEvent("updater:update-available", hear(setAvailable)),
      onStudioEvent("updater:update-downloaded", hear(setDownloaded)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  async function install(): Promise<void> {
    setInstalling(true);
    const { saved, error } = await keepWork();
    // Where the film can't be saved, the window asks as it closes.
    if (saved || error) bridge()?.installUpdate();
    else setInstalling(false);
  }

  const update = downloaded ?? available;
  if (!update || isDismissed) return null;
  return createPortal(
    <section {...inLayer("update")} className={styles.card} aria-label="Update">
      <header className={styles.header}>
        <Icon name="download" />
        <b>{downloaded ? "Ready to install" : "Update available"}</b>
        <span className={styles.version}>v{update.version}</span>
        <IconButton icon="close" size="small" label="Close" onClick={() => setDismissed(true)} />
      </header>
      {update.notes.length > 0 && (
        <div className={styles.notes}>
          <small>What's new</small>
          <ul>
            {update.notes.map((note) => (
              <li key={note}>{withEmphasis(note)}</li>
            ))}
          </ul>
        </div>
      )}
      <footer className={styles.footer}>
        <span>
          {downloaded ? "Downloaded — quit and install to apply." : "Downloading in the background…"}
        </span>
        {downloaded ? (
          <Button tone="gold" icon="refresh" waiting={isInstalling} onClick={install}>
            {isInstalling ? "Installing…" : "Install now"}
          </Button>
        ) : (
          <span className={styles.downloading}>Downloading</span>
        )}
      </footer>
    </section>,
    document.body,
  );
}

/** Words between double asterisks stand out. */
function withEmphasis(note: string) {
  return note.split("**").map((words, at) => (at % 2 === 1 ? <b key={words}>{words}</b> : words));
}
