import { newId } from "../../../common/identifiers.ts";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { localUrl } from "../../kit/local-url.ts";
import type { Creation } from "../create/creation.ts";

/** A recording is the user's own work. It lies on the disk from the moment it is made, until it is the actor's or gives
 *  way to another one. */
export interface KeptRecording {
  name: string;
  filePath: string;
  seconds: number;
}

export function keepRecordings(creation: Creation): void {
  const { recorder, person } = creation;
  recorder.recording.subscribe(({ phase, take }, before) => {
    const { recording } = person.getState();
    if (take && !before.take && !recording) {
      person.setState({ chosenVoice: "recording" });
      void keep(creation, take);
    }
    if (phase === "done" || !recording) return;
    forgetRecording(recording.name);
    person.setState({ recording: null });
  });
}

export function forgetRecording(name: string): void {
  void bridge()
    ?.unfinishedForget({ names: [name] })
    .catch(() => {});
}

async function keep({ recorder, person }: Creation, take: Blob): Promise<void> {
  const { seconds } = recorder.recording.getState();
  const name = `${newId("recording")}.webm`;
  const kept = await bridge()!
    .unfinishedKeepRecording({ name, recording: new Uint8Array(await take.arrayBuffer()) })
    .catch(failure);
  if (!kept.success) return console.warn("[voice] The recording can't be kept:", kept.error);
  if (recorder.recording.getState().take !== take) return forgetRecording(name);
  person.setState({ recording: { name, filePath: kept.filePath, seconds } });
}

/** The recorder holds what it held when the window closed. */
export async function bringBackRecording({ recorder, person }: Creation): Promise<void> {
  const { recording } = person.getState();
  if (!recording) return;
  recorder.recording.setState({ phase: "done", seconds: recording.seconds });
  try {
    const take = await soundAt(recording.filePath);
    if (person.getState().recording === recording) recorder.recording.setState({ take });
  } catch (error) {
    console.warn("[voice] The recording can't be read:", error);
    person.setState({ recording: null });
    recorder.reset();
  }
}

export async function soundAt(path: string): Promise<Blob> {
  const answer = await fetch(localUrl(path));
  if (!answer.ok) throw new Error("The file is no longer where it was.");
  return answer.blob();
}
