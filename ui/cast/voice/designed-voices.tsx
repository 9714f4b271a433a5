import { useId } from "react";
import { useStore } from "zustand";
import { Icon } from "../../kit/icon.tsx";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import type { Creation } from "../create/creation.ts";
import styles from "./voice.module.css";
import { playPreview, previewName, type VoiceChoice } from "./voice-choice.ts";

/** The designed voices below each other: the button plays one, a click beside it selects it. */
export function DesignedVoices({
  creation,
  choice,
  label = "Voice",
  onTrouble = (error) => console.warn("[voice] The preview can't be played:", error),
}: {
  creation: Creation;
  choice: VoiceChoice;
  /** Stands before each one's number. */
  label?: string;
  /** A voice can't be played. */
  onTrouble?: (error: unknown) => void;
}) {
  const { previews, selected } = useStore(choice);
  const playing = usePlaying(creation.player);
  const group = useId();
  return (
    <div className={styles.voices} role="radiogroup" aria-label="Designed voices">
      {previews.map(({ generatedVoiceId }, index) => {
        const name = `${label} ${index + 1}`;
        return (
          <label key={generatedVoiceId} className={styles.voice}>
            <input
              type="radio"
              name={group}
              aria-label={name}
              checked={index === selected}
              onChange={() => choice.setState({ selected: index })}
            />
            <VoiceButton
              label={name}
              isPlaying={playing === previewName(index)}
              onPress={() => void playPreview(creation, choice, index).catch(onTrouble)}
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
