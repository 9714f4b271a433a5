/*
 * Lists the backups by age, previews the selected one and restores it after a second click.
 * Opening the dialog runs load, which fills the groups or sets an error or the lack of a film; the
 * left pane shows the first of these states that applies. The step then goes from choosing to
 * confirming to restoring. Success closes the dialog, and failure leads back to choosing. While
 * restoring, neither the list, the buttons nor closing the window can interfere.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { BackupInfo } from "../../bridge/contracts/project.ts";
import { counted } from "../../common/words.ts";
import { bridge } from "../bridge.ts";
import { goBack } from "../film/film-commands.ts";
import { reasonOf } from "../film/save-film.ts";
import { Button } from "../kit/button.tsx";
import { Modal, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { EmptyState } from "../kit/panel.tsx";
import { Spinner } from "../kit/spinner.tsx";
import { type BackupGroup, groupByAge } from "./ages.ts";
import { BackupPreview } from "./backup-preview.tsx";
import styles from "./restore.module.css";
import { SnapshotGroup } from "./snapshot-group.tsx";
import { contentsOf, dateOf, timeOf } from "./words.ts";

/** Brings the film back to what it was at an earlier time. Rendered while it is open. */
export function RestoreBackupDialog({ onClose }: { onClose: () => void }) {
  // Undefined means that the list is still loading; an empty array means that there are no
  // backups.
  const [groups, setGroups] = useState<BackupGroup[]>();
  // Several ages may be open at once, so this is a list of ids that the toggle adds to or takes
  // from.
  const [opened, setOpened] = useState<BackupGroup["id"][]>([]);
  // Kept apart from the groups, so the preview stays while the list is loaded again.
  const [selected, setSelected] = useState<BackupInfo>();
  // The warning about replacing the project is shown in every step but choosing, so nobody
  // confirms without having it in view.
  const [step, setStep] = useState<"choosing" | "confirming" | "restoring">("choosing");
  // Shared by load and restore. An error takes the place of the list, and its button loads the
  // list again; it does not repeat the restore.
  const [error, setError] = useState("");
  // Begins as true, so that the pane shows the spinner and not "No project open" until the answer
  // is there.
  const [hasFilm, setHasFilm] = useState(true);
  const isRestoring = step === "restoring";

  async function load(): Promise<void> {
    setError("");
    setGroups(undefined);
    try {
      // Without a bridge the answer is undefined, which the check for success below treats as a
      // failure with the general message.
      const answer = await bridge()?.listBackups();
      // To try again would not help.
      if (answer?.success === false && answer.kind === "no open film") return setHasFilm(false);
      if (!answer?.success) return setError(answer?.error || "Failed to load backups");
      const found = groupByAge(answer.backups);
      setGroups(found);
      // Opens the youngest age that has backups. The slice also copes with an empty list, where
      // nothing is opened.
      setOpened(found.slice(0, 1).map(({ id }) => id));
    } catch {
      setError("Error loading backups");
    }
  }
  // As an effect event, load can be called from an effect without dependencies, so rendering again
  // does not load again.
  const begin = useEffectEvent(load);
  useEffect(() => void begin(), []);

  async function restore({ name }: BackupInfo): Promise<void> {
    setStep("restoring");
    try {
      // goBack wraps the call to the bridge and may come back without an answer. That case is told
      // apart from a failed restore, because then nothing was replaced.
      const answer = await goBack(async () => bridge()!.restoreBackup(name), { asks: true });
      // Returns before the step is reset, so the buttons stay locked until the dialog is gone.
      if (answer?.success) return onClose();
      setError(
        answer
          ? (answer.error && reasonOf(answer)) || "Failed to restore backup"
          : "Nothing was restored, because your current project could not be saved first.",
      );
    } catch {
      setError("Error restoring backup");
    }
    // Reached by failures alone; the selection is kept, but the restore has to be confirmed anew.
    setStep("choosing");
  }

  // Serves the window and its header. A restore under way cannot be stopped from here, so closing
  // waits for its end.
  const close = () => !isRestoring && onClose();
  // Undefined while loading and 0 without backups; both leave the subtitle out.
  const count = groups?.reduce((sum, { backups }) => sum + backups.length, 0);
  return (
    <Modal label="Restore from Backup" width={900} height={640} onClose={close}>
      <ModalHeader
        title="Restore from Backup"
        subtitle={
          count ? `${counted(count, "snapshot")} — automatic, every 10 minutes while you work` : undefined
        }
        onClose={close}
      />
      <div className={styles.panes}>
        <div className={styles.list}>
          {error ? (
            <div className={styles.failed} role="alert">
              <p>{error}</p>
              <Button onClick={load}>Try Again</Button>
            </div>
          ) : !hasFilm ? (
            <EmptyState
              icon="clock"
              title="No project open"
              text="Open the project that you want to take back, or save this one first."
            />
          ) : !groups ? (
            <p className={styles.waiting}>
              <Spinner /> Loading backups...
            </p>
          ) : groups.length === 0 ? (
            <EmptyState
              icon="clock"
              title="No backups yet"
              text="Snapshots are taken automatically every 10 minutes while you work."
            />
          ) : (
            groups.map((group) => (
              <SnapshotGroup
                key={group.id}
                {...group}
                isOpen={opened.includes(group.id)}
                onToggle={() =>
                  setOpened((ids) =>
                    ids.includes(group.id) ? ids.filter((id) => id !== group.id) : [...ids, group.id],
                  )
                }
                selected={selected}
                disabled={isRestoring}
                onSelect={(backup) => {
                  setSelected(backup);
                  // A confirmation holds for one snapshot. Selecting another one while confirming
                  // goes back to the first click.
                  setStep("choosing");
                }}
              />
            ))
          )}
        </div>
        <div className={styles.preview}>
          {selected ? (
            <BackupPreview backup={selected} />
          ) : (
            <EmptyState
              text={
                <>
                  Select a snapshot to preview
                  <br />
                  what your project looked like at that moment.
                </>
              }
            />
          )}
        </div>
      </div>
      {selected && step !== "choosing" && (
        <p className={styles.warning}>
          Your current project will be saved as a backup first, then replaced with the{" "}
          <b>{`${dateOf(selected)}, ${timeOf(selected)}`}</b> snapshot ({contentsOf(selected)}).
        </p>
      )}
      <ModalFooter>
        <span className={styles.choice}>
          {selected ? `Selected: ${timeOf(selected)}` : "Select a snapshot to restore"}
        </span>
        <Button
          tone="quiet"
          disabled={isRestoring}
          onClick={() => (step === "confirming" ? setStep("choosing") : onClose())}
        >
          {step === "choosing" ? "Cancel" : "Back"}
        </Button>
        <Button
          tone="gold"
          disabled={!selected}
          waiting={isRestoring}
          onClick={() => (step === "confirming" ? restore(selected!) : setStep("confirming"))}
        >
          {
            { choosing: "Restore this snapshot", confirming: "Confirm restore", restoring: "Restoring…" }[
              step
            ]
          }
        </Button>
      </ModalFooter>
    </Modal>
  );
}
