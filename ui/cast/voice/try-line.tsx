import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { usePlaying } from "../../sound/player.ts";
import type { Creation } from "../create/creation.ts";
import styles from "./voice.module.css";
import { lineName, tryLine, type VoiceChoice, type VoiceWords } from "./voice-choice.ts";

/** Any line, spoken by the voice that is chosen at the moment. */
export function TryLine({
  creation,
  choice,
  words,
  label = "Try it — type any text",
  placeholder = "Type something to hear it read…",
  button = "Read",
  generating,
  disabled = false,
}: {
  creation: Creation;
  choice: VoiceChoice;
  words: VoiceWords;
  label?: string;
  placeholder?: string;
  button?: string;
  generating?: string;
  disabled?: boolean;
}) {
  const { line, status, error } = useStore(choice);
  const isPlaying = usePlaying(creation.player) === lineName;
  const read = () => void tryLine(creation, choice, words, generating);
  return (
    <div className={styles.try}>
      <TextField
        label={label}
        placeholder={placeholder}
        value={line}
        error={error && `⚠ ${error}`}
        onChange={(line) => choice.setState({ line })}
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
