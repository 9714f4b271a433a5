import { createReader } from "./reader.ts";
import { openSound } from "./sound-file.ts";

/** How loud a sound is through its length. */
export interface SoundPattern {
  /** The loudest moment of each stretch of `samplesPerPeak`, from 0 to 1. */
  peaks: Float32Array;
  /** Seconds. */
  duration: number;
}

const samplesPerPeak = 512;

/** A file without sound has a pattern without peaks. */
export const soundPatterns = createReader(readPattern, { rank: 3, keeps: 2000 });

async function readPattern(path: string): Promise<SoundPattern> {
  const { input, sink } = await openSound(path);
  try {
    let peaks = new Float32Array(4096);
    let length = 0;
    let rate = 1;
    if (sink) {
      for await (const { buffer, timestamp } of sink.buffers()) {
        rate = buffer.sampleRate;
        const samples = buffer.getChannelData(0);
        const first = Math.round(timestamp * rate);
        length = Math.max(length, Math.ceil((first + samples.length) / samplesPerPeak));
        while (length > peaks.length) peaks = grown(peaks);
        // What lies before the beginning is the encoder's run-up.
        for (let at = Math.max(0, -first); at < samples.length; at++) {
          const peak = Math.floor((first + at) / samplesPerPeak);
          const loudness = Math.abs(samples[at]!);
          if (loudness > peaks[peak]!) peaks[peak] = loudness;
        }
      }
    }
    return { peaks: peaks.slice(0, length), duration: (length * samplesPerPeak) / rate };
  } finally {
    input.dispose();
  }
}

function grown(peaks: Float32Array): Float32Array<ArrayBuffer> {
  const longer = new Float32Array(2 * peaks.length);
  longer.set(peaks);
  return longer;
}

/** Draws the pattern between two seconds of the sound over the whole canvas, at most one bar for each pixel. */
export function drawPattern(
  canvas: HTMLCanvasElement,
  { peaks, duration }: SoundPattern,
  from: number,
  to: number,
): void {
  const { width, height } = canvas;
  const context = canvas.getContext("2d")!;
  context.clearRect(0, 0, width, height);
  const perSecond = peaks.length / duration || 0;
  const [first, last] = [from * perSecond, to * perSecond];
  const bars = Math.min(Math.ceil(last - first), width);
  const pitch = width / bars;
  for (let bar = 0; bar < bars; bar++) {
    const begin = Math.floor(first + (bar / bars) * (last - first));
    const end = Math.max(begin + 1, Math.floor(first + ((bar + 1) / bars) * (last - first)));
    let loudest = 0;
    for (let at = begin; at < end; at++) loudest = Math.max(loudest, peaks[at] ?? 0);
    const half = (loudest * height) / 2;
    context.fillRect(bar * pitch, height / 2 - half, Math.max(1, pitch - 1), 2 * half);
  }
}
