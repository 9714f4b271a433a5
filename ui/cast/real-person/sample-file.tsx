/*
 * Offers to pick an audio file as the voice sample or, once the person store holds one, shows it
 * with a button to remove it. Which of the two appears depends only on that stored sample.
 */
import { useStore } from "zustand";
import { Button, IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { ChosenMark } from "./chosen-mark.tsx";
import { pickVoiceSampleFile } from "./own-voice.ts";
import styles from "./wizard.module.css";

/** For whoever has a recording of their voice already. */
export function SampleFile() {
  const { creation } = useCreationPanel();
  // Selecting just the sample keeps other changes of the person from redrawing this section. A
  // length of 0 is not shown at all.
  const sample = useStore(creation.person, (person) => person.sample);
  return (
    <section className={styles.sample}>
      <h3>OR UPLOAD AN AUDIO FILE</h3>
      {sample ? (
        <p>
          <Icon name="microphone" />
          <b>{sample.name}</b>
          {sample.seconds > 0 && <small>{sample.seconds} seconds</small>}
          <ChosenMark kind="file" />
          <IconButton
            icon="close"
            size="small"
            label="Remove the file"
            onClick={() => creation.person.setState({ sample: null })}
          />
        </p>
      ) : (
        <Button icon="upload" onClick={() => void pickVoiceSampleFile(creation)}>
          Upload .mp3 / .wav / .m4a — minimum 30 seconds
        </Button>
      )}
    </section>
  );
}
