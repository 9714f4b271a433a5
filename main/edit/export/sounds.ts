import fs from "node:fs";
import type { ExportSound } from "../../../bridge/contracts/edit.ts";
import { mixOf } from "../../media/mix.ts";

/** The film's sound is mixed as raw samples: a few sounds in each run of ffmpeg, and the runs added up. One run for all
 *  would take as long as the square of the film's length. */
export interface SoundRun {
  args: string[];
  file: string;
  /** The sample of the film at which it begins. */
  begin: number;
}

export interface AudibleSound extends ExportSound {
  channels: number;
}

const samplesPerSecond = 48_000;
/** Two channels of floating-point numbers. */
const bytesPerSample = 8;
export const rawSound = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "2"];

/** Looking ahead, the limiter gives everything 239 samples late. They are cut off again: not every build of ffmpeg can do
 *  that by itself. */
export const limiter = "apad=pad_len=239,alimiter,atrim=start_sample=239,asetpts=PTS-STARTPTS";

const soundsPerRun = 20;

/** `sounds` in order of time. */
export function planSounds(sounds: AudibleSound[], nameOf: (run: number) => string): SoundRun[] {
  return Array.from({ length: Math.ceil(sounds.length / soundsPerRun) }, (_, index) => {
    const own = sounds.slice(index * soundsPerRun, (index + 1) * soundsPerRun);
    const begin = sampleAt(own[0]!.at);
    const inputs = own.flatMap((sound) => {
      const seconds = lengthOf(sound) + leadOf(sound);
      const from = (sound.sourceIn - leadOf(sound)).toFixed(6);
      return ["-ss", from, "-t", seconds.toFixed(6), "-i", sound.filePath];
    });
    const filters = own.map((sound, input) => filterOf(sound, input, sampleAt(sound.at) - begin));
    const mix = `${own.map((_, input) => `[a${input}]`).join("")}${mixOf(own.length)}`;
    const file = nameOf(index);
    return {
      file,
      begin,
      args: [...inputs, "-filter_complex", [...filters, mix].join(";"), ...rawSound, file],
    };
  });
}

/** As a monitor plays it. A single channel sounds on both sides, as loud as it is; beside others the one in the middle is
 *  softer, as are those from behind. */
const surround = ["L", "R"]
  .map((side) => `F${side}=F${side}+0.7071*FC+0.7071*B${side}+0.7071*S${side}`)
  .join("|");

function filterOf(sound: AudibleSound, input: number, delay: number): string {
  const length = lengthOf(sound);
  const [rises, falls] = [Math.min(sound.fadeIn, length), Math.min(sound.fadeOut, length)];
  const steps = [
    "aresample=48000:first_pts=0",
    `atrim=${leadOf(sound).toFixed(6)}`,
    "asetpts=PTS-STARTPTS",
    `pan=stereo|${sound.channels > 2 ? surround : "FL=FL+FC|FR=FR+FC"}`,
    `volume=${(sound.volume / 100).toFixed(4)}`,
    // A fade of 0 seconds would last one.
    ...(rises > 0 ? [`afade=d=${rises.toFixed(6)}`] : []),
    ...(falls > 0 ? [`afade=t=out:st=${(length - falls).toFixed(6)}:d=${falls.toFixed(6)}`] : []),
    `adelay=${delay}S|${delay}S`,
  ];
  return `[${input}:a:0]${steps.join(",")}[a${input}]`;
}

/** An MP3 that is entered in the middle is silent for a moment: its run-up is cut off again. */
function leadOf({ sourceIn }: ExportSound): number {
  return Math.min(1, sourceIn);
}

function lengthOf({ sourceIn, sourceOut }: ExportSound): number {
  return sourceOut - sourceIn;
}

function sampleAt(seconds: number): number {
  return Math.round(seconds * samplesPerSecond);
}

/** Adds a run to what is there, and removes its file. */
export async function addSound(film: string, { file, begin }: SoundRun): Promise<void> {
  const [sum, part] = await Promise.all([fs.promises.open(film, "r+"), fs.promises.open(file)]);
  try {
    const piece = new Float32Array(256 * 1024);
    const present = new Float32Array(piece.length);
    let at = begin * bytesPerSample;
    while (true) {
      const { bytesRead } = await part.read(piece, 0, piece.byteLength);
      if (bytesRead === 0) break;
      present.fill(0);
      await sum.read(present, 0, bytesRead, at);
      for (let sample = 0; sample < bytesRead / 4; sample++) present[sample]! += piece[sample]!;
      await sum.write(present, 0, bytesRead, at);
      at += bytesRead;
    }
  } finally {
    await Promise.all([sum.close(), part.close()]);
  }
  fs.rmSync(file);
}

/** Gives the film's sound its length; what nobody filled is silent. */
export function setLength(film: string, seconds: number): void {
  fs.truncateSync(film, sampleAt(seconds) * bytesPerSample);
}
