import { Button } from "../../kit/button.tsx";
import { useComposeStore } from "../../stores/compose.ts";
import styles from "./prompt.module.css";

const cards = [
  ["Clean Dialogue", "Separate voice from background noise on A1. Keeps original as backup."],
  ["Remove Music", "Isolates and removes background music from a dialogue clip, keeping only the voice."],
  ["Separate Tracks", "Splits an audio clip into stems — dialogue (A1), music (M1), ambient/SFX (A2)."],
  ["Change Voice", "Re-generate a dialogue line with a different actor voice using their voice_id."],
  [
    "Volume Normalize",
    "Evens out volume levels across all dialogue clips so no line is too quiet or too loud.",
  ],
] as const;

/** What will be done to sounds on the timeline. So far each card only says how it is meant. */
export function SoundDesignTab() {
  const { audioProcessingMessage, isProcessingAudio } = useComposeStore();
  return (
    <>
      <p className={styles.intro}>
        Clean and process audio from your timeline clips using ElevenLabs audio isolation.
      </p>
      {audioProcessingMessage && <output className={styles.notice}>{audioProcessingMessage}</output>}
      {cards.map(([label, text]) => (
        <article key={label} className={styles.card}>
          <b>{label}</b>
          <p>{text}</p>
          <Button
            className={styles.press}
            size="small"
            disabled={isProcessingAudio}
            onClick={() => void explain(label)}
          >
            {isProcessingAudio ? "Processing…" : "Process"}
          </Button>
        </article>
      ))}
    </>
  );
}

async function explain(label: string): Promise<void> {
  const { setIsProcessingAudio, setAudioProcessingMessage } = useComposeStore.getState();
  setIsProcessingAudio(true);
  setAudioProcessingMessage(`${label}: Select a clip on the timeline first, then click Process.`);
  await new Promise((resolve) => setTimeout(resolve, 1500));
  setAudioProcessingMessage(null);
  setIsProcessingAudio(false);
}
