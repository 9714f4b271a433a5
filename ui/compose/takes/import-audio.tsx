/*
 * Brings sounds into the film by dialog, shortcut or drop, and lists them as rows to be played,
 * dragged or removed. All three ways end in take, which differs only in how the files are chosen:
 * it holds off a second import, words what went wrong and hands the sounds to listImported. The
 * rows are drawn from the imported media store and share one player.
 */
import { useState } from "react";
import type { ImportedFiles } from "../../../bridge/contracts/project.ts";
import type { ImportedMedia } from "../../../common/edit/imported-media.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { clockTime } from "../../../common/words.ts";
import { bridge } from "../../bridge.ts";
import { whyNotKept } from "../../film/why-not-kept.ts";
import { shownAccelerator } from "../../kit/accelerators.ts";
import { IconButton } from "../../kit/button.tsx";
import { startDrag } from "../../kit/drag.ts";
import { DropZone } from "../../kit/drop-zone.tsx";
import { pathsOfDroppedFiles } from "../../kit/dropped-files.ts";
import { Icon } from "../../kit/icon.tsx";
import { useKeys } from "../../kit/keys.ts";
import { ErrorBox, PanelHeading } from "../../kit/panel.tsx";
import { listImported } from "../../media/list-imported.ts";
import { createSoundPlayer, usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { projectToken } from "../../stores/film.ts";
import { useImportedMediaStore } from "../../stores/imported-media.ts";
import { isInput } from "../prompt/compose-panel.tsx";
import { toggleSound } from "./play-sound.ts";
import styles from "./takes.module.css";

/**
 * Outside the component, so that all rows share it and the panel around them can stop it on
 * leaving.
 */
const player = createSoundPlayer();
export const stopImportedAudio = player.stop;

/** Sounds from outside. Each is copied into the film. */
export function ImportAudio() {
  const audios = useImportedMediaStore((state) => state.audios);
  const [isImporting, setImporting] = useState(false);
  const [error, setError] = useState<string>();

  // Here chosen is the number of files handed over. A dialog doesn't tell it, so there one sound
  // is enough.
  async function take(choose: () => Promise<Result<ImportedFiles>>, chosen = 1): Promise<void> {
    if (isImporting) return;
    // Noted before the wait: another film may be open by the time the files are chosen, and
    // listImported is told which one they were meant for.
    const film = projectToken();
    setImporting(true);
    setError(undefined);
    try {
      const answer = await choose();
      if (!answer.success) {
        // Closing the dialog without a choice is no error and leaves no message.
        if (!answer.canceled) setError(whyNotKept(answer, "imported sounds"));
        return;
      }
      // A problem named in the answer goes before the general hint. Three files dropped, of which
      // two are sounds and one a film, give the hint, and the two sounds are still listed below.
      if (answer.problem) setError(answer.problem);
      else if (answer.audios.length < chosen || answer.videos.length > 0)
        setError("Only sounds (.mp3 .wav .aac .m4a) can be imported here.");
      await listImported(film, { videos: [], audios: answer.audios });
    } catch (problem) {
      console.error("Audio import failed:", problem);
      setError(messageOf(problem));
    } finally {
      // Runs after the early return and after an error too; otherwise the guard at the top would
      // block further imports.
      setImporting(false);
    }
  }
  const byDialog = () => void take(() => bridge()!.importMedia());

  // Pressed while typing in a field, the shortcut opens no dialog.
  useKeys({ "mod+i": ({ target }) => isInput(target) || byDialog() });
  return (
    <>
      <PanelHeading title="Import Audio">
        <span>{shownAccelerator("mod+i")}</span>
      </PanelHeading>
      <DropZone
        slim
        accepts={["files"]}
        title={isImporting ? "Importing..." : "Drag files here or click"}
        text=".mp3 .wav .aac .m4a"
        onPress={byDialog}
        onDrop={async ({ files }) => {
          // A drop that yields no paths ends quietly, with no import and no message.
          const paths = await pathsOfDroppedFiles(files);
          if (paths.length > 0) await take(() => bridge()!.importDroppedMedia(paths), paths.length);
        }}
      />
      {error && <ErrorBox message={error} onDismiss={() => setError(undefined)} />}
      {audios.map((audio) => (
        <ImportedAudioRow key={audio.id} audio={audio} />
      ))}
    </>
  );
}

function ImportedAudioRow({ audio: { id, name, filePath, duration } }: { audio: ImportedMedia }) {
  const isPlaying = usePlaying(player) === id;
  return (
    <article
      className={styles.effect}
      draggable
      onDragStart={(event) => startDrag(event, { clips: [{ type: "imported_audio", id, name, duration }] })}
    >
      <VoiceButton
        label={name}
        isPlaying={isPlaying}
        onPress={() => void toggleSound(player, id, filePath)}
      />
      <div>
        <b title={name}>{name}</b>
        <small>{clockTime(duration)}</small>
      </div>
      <span className={styles.tools}>
        <span className={styles.lands} data-tip="Drag to A2">
          <Icon name="drag" size={12} />
        </span>
        <IconButton
          icon="close"
          size="small"
          label="Remove"
          onClick={() => {
            // Stopped before its row goes, since the button that could stop it goes too.
            if (isPlaying) player.stop();
            useImportedMediaStore.getState().removeAudio(id);
          }}
        />
      </span>
    </article>
  );
}
