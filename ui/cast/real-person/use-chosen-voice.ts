import { useStore } from "zustand";
import { useRecording } from "../../sound/recorder.ts";
import { useCreationPanel } from "../create/panel.ts";
import { chosenVoiceOf } from "./own-voice.ts";
import type { VoiceKind } from "./person-state.ts";

/** Recorded, brought along as a file, or accepted: which of them the actor gets. */
export function useChosenVoice(): VoiceKind | null {
  const { creation } = useCreationPanel();
  useRecording(creation.recorder);
  useStore(creation.person);
  useStore(creation.voice);
  return chosenVoiceOf(creation);
}
