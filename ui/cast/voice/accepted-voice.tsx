/*
 * Shows the voice that the creation's store holds as accepted, with a button and a waveform that
 * share the creation's player.
 */
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { useCreationPanel } from "../create/panel.ts";
import styles from "./voice.module.css";
import { acceptedName, playAcceptedVoice } from "./voice-choice.ts";

/** The actor's voice, to hear again. `children` stand at the end. */
export function AcceptedVoiceRow({ children }: { children?: ReactNode }) {
  const { creation } = useCreationPanel();
  const { accepted } = useStore(creation.voice);
  const { player } = creation;
  // The player is shared with the previews, so the sound's name decides: while a preview plays,
  // this button stays idle.
  const isPlaying = usePlaying(player) === acceptedName;
  // Stands after the hooks, which React needs to run in the same order each time. Without a voice
  // the children aren't drawn either.
  if (!accepted) return null;
  return (
    <div className={styles.accepted}>
      <VoiceButton label={accepted.name} isPlaying={isPlaying} onPress={() => playAcceptedVoice(creation)} />
      <div>
        <Waveform voice={accepted.voiceId} bars={72} player={player} sound={acceptedName} />
        <small>{accepted.name}</small>
      </div>
      {children}
    </div>
  );
}
