import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { usePlaying } from "../../sound/player.ts";
import type { Creation } from "../create/creation.ts";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./voice.module.css";
import { lineName, tryLine, type VoiceWords } from "./voice-choice.ts";

/** Any line, spoken by the voice that is chosen at the moment. */
export function TryLine({
  words,
  read = (creation) => void tryLine(creation, words!, generating),
  label = "Try it — type any text",
  placeholder = "Type something to hear it read…",
  button = "Read",
  generating,
  disabled = false,
}: {
  /** What a designed voice is saved as, before it speaks. */
  words?: VoiceWords;
  read?: (creation: Creation) => void;
  label?: string;
  placeholder?: string;
  button?: string;
  generating?: string;
  disabled?: boolean;
}) {
  const { creation } = useCreationPanel();
  const { line, status, error } = useStore(creation.voice);
  const isPlaying = usePlaying(creation.player) === lineName;
  return (
    <div className={styles.try}>
      <TextField
        label={label}
        placeholder={placeholder}
        value={line}
        error={error && `⚠ ${error}`}
        onChange={(line) => creation.voice.setState({ line })}
        onKeyDown={({ key }) => key === "Enter" && !disabled && read(creation)}
      />
      <Button
        icon={isPlaying ? "pause" : "play"}
        waiting={Boolean(status)}
        disabled={disabled || !line.trim()}
        onClick={() => read(creation)}
      >
        {status ?? button}
      </Button>
    </div>
  );
}
