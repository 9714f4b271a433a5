import { effectWave } from "./effects.ts";
import { ffmpeg } from "./ffmpeg.ts";
import { musicWave } from "./music.ts";
import { speakAll, speakMp3, type Voice } from "./speech.ts";
import { layOver, level, samplesPerSecond, silence, toBytes, type Wave } from "./wave.ts";

export type { Voice } from "./speech.ts";

/** The words, spoken, as an MP3 file. The same voice always sounds the same, and other seeds sound like other people. */
export function speak(text: string, voice: Voice): Promise<Uint8Array> {
  return speakMp3({ ...voice, text });
}

/** A piece of exactly this length that suits the words: slow and dark for grief, fast and with drums for a chase. */
export async function makeMusic(prompt: string, seconds: number): Promise<Uint8Array> {
  return mp3(musicWave(prompt), seconds);
}

/** The same with somebody who sings in it: their own words where the prompt has some in quotes. */
export async function makeSong(prompt: string, seconds: number): Promise<Uint8Array> {
  const wave = musicWave(prompt);
  const [, lyrics = "Come home, come home tonight."] = /Lyrics: "([^"]+)"/.exec(prompt) ?? [];
  const [voice] = await speakAll([{ text: lyrics.slice(0, 200), gender: "female", seed: prompt }]);
  layOver(wave, voice!, 1, 1.2);
  return mp3(level(wave, 0.8), seconds);
}

export async function makeEffect(prompt: string, seconds: number): Promise<Uint8Array> {
  return mp3(effectWave(prompt, Math.min(seconds, 30)), seconds);
}

/** Repeats a wave that is shorter than asked, and fades out at the end. */
async function mp3(wave: Wave, seconds: number): Promise<Buffer> {
  const fade = Math.min(1.5, seconds / 10) * samplesPerSecond;
  const whole = silence(seconds).map(
    (_, i, { length }) => wave[i % wave.length]! * Math.min(1, (length - i) / fade),
  );
  const input = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "1", "-i", "pipe:0"];
  const output = "-ar 44100 -b:a 128k -write_xing 0 -f mp3 pipe:1".split(" ");
  return ffmpeg([...input, ...output], { input: toBytes(whole) });
}
