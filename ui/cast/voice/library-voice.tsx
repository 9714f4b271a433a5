import type { ReactNode } from "react";
import { useStore } from "zustand";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./voice.module.css";
import { matchName } from "./voice-choice.ts";

/** The voice of the service's library that is shown at the moment. */
export function LibraryVoice({
  remark,
  length,
  children,
  onTrouble = (error) => console.warn("[voice] The preview can't be played:", error),
}: {
  /** Small words after the accent. */
  remark?: string;
  /** Stands at the end in place of what can be done. */
  length?: string;
  children?: ReactNode;
  /** The voice can't be played. */
  onTrouble?: (error: unknown) => void;
}) {
  const { player, voice } = useCreationPanel().creation;
  const { matches, match } = useStore(voice);
  const { name, accent, previewUrl, voiceId } = matches[match]!;
  const isPlaying = usePlaying(player) === matchName;
  return (
    <div className={styles.library}>
      <VoiceButton
        label={name}
        isPlaying={isPlaying}
        disabled={!previewUrl}
        onPress={() => void player.toggle(matchName, previewUrl!).catch(onTrouble)}
      />
      <div>
        <b>{name}</b>
        <small>{[accent, remark].filter(Boolean).join(" · ")}</small>
      </div>
      <Waveform voice={voiceId} player={player} sound={matchName} />
      <small>{length ?? (previewUrl ? "Click ▶ to audition" : "No preview available")}</small>
      {children}
    </div>
  );
}
