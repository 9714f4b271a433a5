/*
 * Answers true as soon as one of three things is there: a recording whose phase is "done", a
 * sample or an accepted voice.
 */
import { useStore } from "zustand";
import { useRecording } from "../../sound/recorder.ts";
import { useCreationPanel } from "../create/panel.ts";

/** Recorded, brought along as a file, or accepted. */
export function useHasVoice(): boolean {
  const { creation } = useCreationPanel();
  const { phase } = useRecording(creation.recorder);
  const sample = useStore(creation.person, (person) => person.sample);
  const accepted = useStore(creation.voice, (voice) => voice.accepted);
  return phase === "done" || Boolean(sample ?? accepted);
}
