/*
 * Lists the designed voices as radio buttons, each with a play button and a waveform. The voice
 * store holds the previews and the index of the selected one, while the creation's player knows
 * which sound is playing. Hearing and selecting are thus separate: a voice can play while another
 * stays selected.
 */
import { useId } from "react";
import { useStore } from "zustand";
import { Icon } from "../../kit/icon.tsx";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./voice.module.css";
import { playPreview, previewName } from "./voice-choice.ts";

/** The designed voices below each other: the button plays one, a click beside it selects it. */
export function DesignedVoices({
  label = "Voice",
  onTrouble = (error) => console.warn("[voice] The preview can't be played:", error),
}: {
  /** Stands before each one's number. */
  label?: string;
  /** A voice can't be played. */
  onTrouble?: (error: unknown) => void;
}) {
  const { creation } = useCreationPanel();
  const { previews, selected } = useStore(creation.voice);
  const playing = usePlaying(creation.player);
  // Radio buttons with the same name exclude each other, so an id of its own keeps this list apart
  // from any other on the page.
  const group = useId();
  return (
    <div className={styles.voices} role="radiogroup" aria-label="Designed voices">
      {previews.map(({ generatedVoiceId }, index) => {
        // People count from one, the store and previewName from zero: index 0 is "Voice 1" and is
        // selected when selected is 0.
        const name = `${label} ${index + 1}`;
        return (
          <label key={generatedVoiceId} className={styles.voice}>
            <input
              type="radio"
              name={group}
              aria-label={name}
              checked={index === selected}
              onChange={() => creation.voice.setState({ selected: index })}
            />
            <VoiceButton
              label={name}
              isPlaying={playing === previewName(index)}
              onPress={() => void playPreview(creation, index).catch(onTrouble)}
            />
            <b>{name}</b>
            <Waveform voice={generatedVoiceId} player={creation.player} sound={previewName(index)} />
            <span className={styles.tick}>{index === selected && <Icon name="check" />}</span>
          </label>
        );
      })}
    </div>
  );
}
