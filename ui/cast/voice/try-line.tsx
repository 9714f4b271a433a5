import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { usePlaying } from "../../sound/player.ts";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./voice.module.css";
import { lineName, tryLine, type VoiceWords } from "./voice-choice.ts";

/** Any line, spoken by the voice that is chosen at the moment. */
export function TryLine({
  words,
  label = "Try it — type any text",
  placeholder = "Type something to hear it read…",
  button = "Read",
  generating,
  disabled = false,
}: {
  words: VoiceWords;
  label?: string;
  placeholder?: string;
  button?: string;
  generating?: string;
  disabled?: boolean;
}) {
  const { creation } = useCreationPanel();
  const { line, status, error } = useStore(creation.voice);
  const isPlaying = usePlaying(creation.player) === lineName;
  const read = () => void tryLine(creation, words, generating);
  return (
    <div className={styles.try}>
      <TextField
        label={label}
        placeholder={placeholder}
        value={line}
        error={error && `⚠ ${error}`}
        onChange={(line) => creation.voice.setState({ line })}
        onKeyDown={({ key }) => key === "Enter" && !disabled && read()}
      />
      <Button
        icon={isPlaying ? "pause" : "play"}
        waiting={Boolean(status)}
        disabled={disabled || !line.trim()}
        onClick={read}
      >
        {status ?? button}
      </Button>
    </div>
  );
}
