import { failure, messageOf } from "../../../common/result.ts";
import { undescribedVoice } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import { durationOf } from "../../media/sound-file.ts";
import type { Recorder } from "../../sound/recorder.ts";
import { useCastStore } from "../../stores/cast.ts";
import { formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";
import { takePlace } from "../voice/account-places.ts";
import { cloneSample, keepWithActor, rememberSample } from "../voice/sample-clones.ts";
import { speakLine } from "../voice/voice-choice.ts";
import { forgetRecording, soundAt } from "./kept-recording.ts";
import type { VoiceKind } from "./person-state.ts";

export const takeName = "take";

export async function startVoiceRecording(recorder: Recorder): Promise<void> {
  try {
    await recorder.start();
  } catch (error) {
    console.warn("Mic access denied:", error);
    void tellUser("Microphone access denied. Check System Preferences → Privacy → Microphone.");
  }
}

/** Has the recording cloned for one line. The clone takes up a place in the user's account, so it goes at once. */
export function hearClonedVoice(creation: Creation): Promise<void> {
  const { voice, recorder, person, savedVoiceIds } = creation;
  const { take } = recorder.recording.getState();
  return speakLine(creation, take, async () => {
    if (!take) {
      voice.setState({ error: "No voice recording found. Please record your voice first." });
      return undefined;
    }
    const recording = {
      ...cloneWords(creation),
      audioBuffer: new Uint8Array(await take.arrayBuffer()),
      actorId: person.getState().actor?.id,
    };
    const cloned = await takePlace((order) => bridge()!.voiceCloneFromRecording(recording, order));
    if (cloned.success && cloned.voiceId) savedVoiceIds.add(cloned.voiceId);
    else voice.setState({ error: (!cloned.success && cloned.error) || "Voice clone failed. Try again." });
    return cloned.success ? cloned.voiceId : undefined;
  });
}

/** Undefined where the user has chosen none after all. */
export async function pickAudioFile(): Promise<string | undefined> {
  const picked = await bridge()!.voicePickAudioFile().catch(failure);
  if (picked.success) return picked.filePath;
  if (picked.error) void tellUser("The file can't be opened.", picked.error);
  return undefined;
}

export async function pickVoiceSampleFile({ person }: Creation): Promise<void> {
  const path = await pickAudioFile();
  if (!path) return;
  const name = path.split(/[/\\]/).at(-1)!;
  const seconds = Math.round(await durationOf(path));
  person.setState({ sample: { path, name, seconds }, chosenVoice: "file" });
}

/** Which of the voices that are there the actor gets: the one that was chosen last. */
export function chosenVoiceOf({ recorder, person, voice }: Creation): VoiceKind | null {
  const { sample, chosenVoice } = person.getState();
  const voices: Record<VoiceKind, unknown> = {
    accepted: voice.getState().accepted,
    recording: recorder.recording.getState().take,
    file: sample,
  };
  if (chosenVoice && voices[chosenVoice]) return chosenVoice;
  return (Object.keys(voices) as VoiceKind[]).find((kind) => voices[kind]) ?? null;
}

/** Turns the chosen recording, or file, into the voice of the actor, who is stored already. Whatever becomes of the clone,
 *  the actor keeps the recording. */
export async function giveOwnVoice(creation: Creation, actorId: string): Promise<void> {
  const isRecorded = chosenVoiceOf(creation) === "recording";
  const take = isRecorded ? creation.recorder.recording.getState().take : null;
  const { sample, recording: kept } = creation.person.getState();
  const recording = isRecorded ? kept : null;
  // The end of the creation would clear it away before the actor has it.
  if (recording) creation.person.setState({ recording: null });
  const file = take ? recording?.filePath : sample?.path;
  if (file) rememberSample(actorId, file);
  const words = { ...cloneWords(creation), actorId };
  const { updateActor } = useCastStore.getState();
  try {
    const voiceSamplePath = await keepWithActor(words, take ?? (await soundAt(sample!.path)));
    if (recording) forgetRecording(recording.name);
    updateActor(actorId, { voiceSamplePath }, "Voice samples updated");
    const cloned = await cloneSample(words, take ? voiceSamplePath : sample!.path, voiceSamplePath);
    if (!cloned.success) throw new Error(cloned.error);
  } catch (error) {
    void tellUser(
      `${words.name} is saved, but the recording could not be made into a voice. You can try again from the actor's profile.`,
      messageOf(error),
    );
  }
}

function cloneWords(creation: Creation) {
  const { name, voiceDescription } = formNow(creation);
  return { name: name || "Actor", description: voiceDescription || undescribedVoice };
}
