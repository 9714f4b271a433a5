import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { failure, type Result } from "../../../common/result.ts";
import type { VoiceResult } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { remembered } from "../../kit/remembered.ts";

/** A recording, or an audio file, that is to become an actor's voice. It is remembered until it has, so that it can be
 *  tried again from the actor's profile. */
export interface SampleClone {
  filePath: string;
  isCloning: boolean;
  /** Why there is no voice of it yet, where the service said so. */
  reason: string;
}

type SampleClones = Record<string, SampleClone | undefined>;

const kept = remembered<SampleClones>("qvtr_samples_to_clone", {});
const clones = createStore<SampleClones>(() =>
  Object.fromEntries(
    Object.entries(kept.read()).map(([actorId, clone]) => [actorId, clone && { ...clone, isCloning: false }]),
  ),
);
clones.subscribe(kept.write);

export function useSampleClone(actorId: string): SampleClone | undefined {
  return useStore(clones, (all) => all[actorId]);
}

/** A recording that is on its way to the actor. */
export function rememberSample(actorId: string, filePath: string): void {
  clones.setState({ [actorId]: { filePath, isCloning: false, reason: "" } });
}

/** The user doesn't want a voice of it after all. */
export function forgetSample(actorId: string): void {
  clones.setState({ [actorId]: undefined });
}

export interface ClonedActor {
  name: string;
  description: string;
  actorId: string;
}

/** Makes a voice out of the file, one at a time for each actor. */
export async function cloneSample(actor: ClonedActor, filePath: string): Promise<Result<VoiceResult>> {
  const note = (clone: SampleClone) => clones.setState({ [actor.actorId]: clone });
  note({ filePath, isCloning: true, reason: "" });
  const cloned = await bridge()!
    .voiceCloneFromFile({ ...actor, filePath })
    .catch(failure);
  if (cloned.success) forgetSample(actor.actorId);
  else note({ filePath, isCloning: false, reason: cloned.error ?? "" });
  return cloned;
}

/** Keeps a recording with the actor before anything is made of it. Answers its file. */
export async function keepWithActor(actor: ClonedActor, recording: Blob): Promise<string> {
  const audioBuffer = new Uint8Array(await recording.arrayBuffer());
  const kept = await bridge()!.voiceCloneFromRecording({ ...actor, audioBuffer, saveOnly: true });
  if (!kept.savedSamplePath) throw new Error(kept.success ? "It could not be kept." : kept.error);
  return kept.savedSamplePath;
}
