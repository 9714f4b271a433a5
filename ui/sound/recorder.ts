import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";

export interface Recording {
  phase: "idle" | "recording" | "done";
  /** Whole seconds. */
  seconds: number;
  /** There once the recorder has stopped. */
  take: Blob | null;
}

/** Records one take from the microphone. */
export interface Recorder {
  recording: StoreApi<Recording>;
  /** Fails when the microphone is refused; everything is as before then. */
  start(): Promise<void>;
  /** Ends the recording and keeps it. The microphone is free again at once. */
  stop(): void;
  /** Forgets the take. */
  reset(): void;
  /** How loud it is at this moment, from 0 to 1, in as many values as asked for. */
  levels(count: number): number[];
}

const nothing: Recording = { phase: "idle", seconds: 0, take: null };

export function createRecorder(): Recorder {
  const recording = createStore<Recording>(() => nothing);
  let running: { media: MediaRecorder; analyser: AnalyserNode; end: () => void } | null = null;

  /** Goes up whenever it is started or stopped. */
  let turn = 0;

  function stop(): void {
    turn++;
    if (!running) return;
    running.media.stop();
    running.end();
    running = null;
    recording.setState({ phase: "done" });
  }

  return {
    recording,
    stop,
    async start() {
      const own = ++turn;
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
      // Another press, or nobody here any more, before the microphone was open.
      if (running || own !== turn) return stopTracks(stream);
      const media = new MediaRecorder(stream);
      const pieces: Blob[] = [];
      media.ondataavailable = ({ data }) => data.size > 0 && pieces.push(data);
      media.onstop = () => {
        // By itself when the microphone is pulled out: what was said until then is kept.
        if (running?.media === media) stop();
        const { phase } = recording.getState();
        if (phase === "done") recording.setState({ take: new Blob(pieces, { type: "audio/webm" }) });
      };
      const context = new AudioContext();
      const analyser = context.createAnalyser();
      analyser.fftSize = 128;
      context.createMediaStreamSource(stream).connect(analyser);
      const counter = setInterval(
        () => recording.setState(({ seconds }) => ({ seconds: seconds + 1 })),
        1000,
      );
      running = {
        media,
        analyser,
        end() {
          clearInterval(counter);
          void context.close();
          stopTracks(stream);
        },
      };
      media.start();
      recording.setState({ phase: "recording", seconds: 0, take: null });
    },
    reset() {
      stop();
      recording.setState(nothing);
    },
    levels(count) {
      const bytes = new Uint8Array(running?.analyser.frequencyBinCount ?? 64).fill(128);
      running?.analyser.getByteTimeDomainData(bytes);
      return Array.from(
        { length: count },
        (_, i) => Math.abs(bytes[Math.floor((i * bytes.length) / count)]! - 128) / 128,
      );
    },
  };
}

export function useRecording({ recording }: Recorder): Recording {
  return useStore(recording);
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
