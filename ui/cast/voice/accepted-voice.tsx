import type { ReactNode } from "react";
import { useStore } from "zustand";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import type { Creation } from "../create/creation.ts";
import styles from "./voice.module.css";
import { acceptedName, playAcceptedVoice, type VoiceChoice } from "./voice-choice.ts";

/** The actor's voice, to hear again. */
export function AcceptedVoiceRow({
  creation,
  choice,
  children,
}: {
  creation: Creation;
  choice: VoiceChoice;
  /** Stands at the end. */
  children?: ReactNode;
}) {
  const { accepted } = useStore(choice);
  const { player } = creation;
  const isPlaying = usePlaying(player) === acceptedName;
  if (!accepted) return null;
  return (
    <div className={styles.accepted}>
      <VoiceButton
        label={accepted.name}
        isPlaying={isPlaying}
        onPress={() => playAcceptedVoice(creation, choice)}
      />
      <div>
        <Waveform voice={accepted.voiceId} bars={72} player={player} sound={acceptedName} />
        <small>{accepted.name}</small>
      </div>
      {children}
    </div>
  );
}
