import type { AudioBufferSink, Input } from "mediabunny";
import { localUrl } from "../kit/local-url.ts";
import { createReader } from "./reader.ts";

/** A file whose sound is read piece by piece, from any moment on: a feature's soundtrack would not fit into memory. */
export interface SoundFile {
  input: Input;
  /** Null for a file without sound. */
  sink: AudioBufferSink | null;
}

export async function openSound(path: string): Promise<SoundFile> {
  const { AudioBufferSink, input } = await openMedia(path);
  const track = await input.getPrimaryAudioTrack();
  if (track && !(await track.canDecode())) throw new Error(`Its sound (${track.codec}) can’t be decoded.`);
  return { input, sink: track && new AudioBufferSink(track) };
}

/** The length of a video or a sound in seconds, 0 when it can't be told. */
export function durationOf(path: string): Promise<number> {
  return new Promise((resolve) => durations.ask(path, (seconds) => resolve(seconds ?? 0)));
}

const durations = createReader(
  async (path) => {
    const { input, source } = await openMedia(path);
    // A disk that doesn't wake up would keep whoever asks waiting for ever. A browser's long recording is read to its end.
    let silence: ReturnType<typeof setTimeout> | undefined;
    const waitForMore = () => {
      clearTimeout(silence);
      silence = setTimeout(() => input.dispose(), 10_000);
    };
    source.on("read", waitForMore);
    waitForMore();
    try {
      return await input.computeDuration();
    } finally {
      clearTimeout(silence);
      input.dispose();
    }
  },
  { rank: 1 },
);

/** The library is loaded when the first sound is read. */
async function openMedia(path: string) {
  const { ALL_FORMATS, AudioBufferSink, Input, UrlSource } = await import("mediabunny");
  const source = new UrlSource(new URL(localUrl(path), location.href), { getRetryDelay: () => null });
  return { AudioBufferSink, source, input: new Input({ source, formats: ALL_FORMATS }) };
}
