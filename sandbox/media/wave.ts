/** Sound while it is being made: one channel, from -1 to 1. */
export type Wave = Float32Array;

export const samplesPerSecond = 44100;

export function silence(seconds: number): Wave {
  return new Float32Array(Math.max(1, Math.round(seconds * samplesPerSecond)));
}

/** Lays `sound` over `wave` from that second on. What goes past the end is lost. */
export function layOver(wave: Wave, sound: Wave, second: number, loudness = 1): void {
  const start = Math.round(second * samplesPerSecond);
  const end = Math.min(wave.length, start + sound.length);
  for (let i = Math.max(0, start); i < end; i++) wave[i]! += sound[i - start]! * loudness;
}

/** Brings the loudest moment to this level. */
export function level(wave: Wave, peak: number): Wave {
  let loudest = 0;
  for (const sample of wave) loudest = Math.max(loudest, Math.abs(sample));
  if (loudest > 0) for (let i = 0; i < wave.length; i++) wave[i]! *= peak / loudest;
  return wave;
}

/** How loud it is as a whole: a tone from -1 to 1 has 0.7. */
export function loudness(wave: Wave): number {
  return Math.sqrt(wave.reduce((sum, sample) => sum + sample * sample, 0) / Math.max(1, wave.length));
}

export function toBytes(wave: Wave): Uint8Array {
  return new Uint8Array(wave.buffer, wave.byteOffset, wave.byteLength);
}

export function fromBytes(bytes: Uint8Array): Wave {
  return new Float32Array(bytes.slice(0, bytes.length & ~3).buffer);
}
