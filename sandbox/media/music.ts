import { type Dice, diceOf } from "./dice.ts";
import { layOver, loudness, samplesPerSecond, silence, type Wave } from "./wave.ts";

interface Mood {
  words: RegExp;
  /** Beats a minute. */
  tempo: number;
  major?: boolean;
  /** Lead instrument. */
  lead: keyof typeof instruments;
  /** How much the drums drive it, from 0 to 1. */
  drums: number;
}

/** The first whose words are in the prompt sets the tone. */
const moods: Mood[] = [
  { words: /horror|dread|eerie|haunt|creep|nightmare/i, tempo: 52, lead: "glass", drums: 0 },
  { words: /chase|action|fight|battle|urgent|racing|driving/i, tempo: 136, lead: "brass", drums: 1 },
  { words: /electronic|synth|techno|neon|cyber|sci-?fi|dance/i, tempo: 112, lead: "synth", drums: 0.8 },
  { words: /tens|suspense|thriller|danger|noir|myster|dark/i, tempo: 84, lead: "strings", drums: 0.3 },
  {
    words: /sad|grief|loss|melanchol|lonely|tragic|sorrow|intimate|tender/i,
    tempo: 60,
    lead: "piano",
    drums: 0,
  },
  { words: /epic|heroic|triumph|majestic|sweeping/i, tempo: 96, major: true, lead: "brass", drums: 0.7 },
  {
    words: /happy|joy|playful|comedy|bright|quirky|upbeat|fun/i,
    tempo: 124,
    major: true,
    lead: "pluck",
    drums: 0.5,
  },
  {
    words: /love|romantic|warm|hope|gentle|calm|peace|dream/i,
    tempo: 72,
    major: true,
    lead: "piano",
    drums: 0,
  },
];
const anyMood: Mood = { words: /./, tempo: 88, lead: "strings", drums: 0.2 };

/** Eight bars that can be repeated without a seam. */
export function musicWave(prompt: string): Wave {
  const mood = moods.find((item) => item.words.test(prompt)) ?? anyMood;
  const dice = diceOf(prompt);
  const beat = 60 / (mood.tempo * dice.between(0.94, 1.06));
  const key = dice.whole(45, 52);
  const scale = mood.major ? [0, 2, 4, 5, 7, 9, 11] : [0, 2, 3, 5, 7, 8, 10];
  const chords = dice.pick(mood.major ? majorChords : minorChords);
  const wave = silence(beat * 32);

  /** The tone that stands `step` places up the scale. */
  const tone = (step: number) =>
    440 * 2 ** ((key - 69 + 12 * Math.floor(step / 7) + scale[((step % 7) + 7) % 7]!) / 12);

  for (let bar = 0; bar < 8; bar++) {
    const start = bar * 4 * beat;
    const root = chords[bar % chords.length]!;
    for (const step of [root, root + 2, root + 4])
      play(wave, "strings", tone(step + 7), start, beat * 4, 0.12);
    play(wave, "bass", tone(root) / 2, start, beat * 2, 0.3);
    play(wave, "bass", tone(root) / 2, start + beat * 2, beat * 2, 0.25);
    for (const [at, step] of melody(dice, root))
      play(wave, mood.lead, tone(step + 14), start + at * beat, beat * 1.6, 0.22);
    if (mood.drums > 0) drum(wave, dice, start, beat, mood.drums);
  }
  const quieter = underSpeech / loudness(wave);
  return wave.map((sample) => sample * quieter);
}

/** Three times quieter than people speak: what they say is heard over it. */
const underSpeech = 0.067;

const minorChords = [
  [0, 5, 2, 6],
  [0, 3, 5, 4],
  [0, 0, 5, 4],
];
const majorChords = [
  [0, 4, 5, 3],
  [0, 3, 0, 4],
  [0, 5, 3, 4],
];

/** Where in the bar a tone of the tune stands, in beats, and which one it is. */
function melody(dice: Dice, root: number): [number, number][] {
  const rhythm = dice.pick([
    [0, 1, 2, 3],
    [0, 1.5, 2, 3],
    [0, 2, 2.5, 3],
    [0, 2],
  ]);
  return rhythm.map((at, i) => [at, root + (i === 0 ? dice.pick([0, 2, 4]) : dice.whole(-1, 5))]);
}

/** Strength of each overtone, then how fast a tone comes and goes in seconds. */
const instruments = {
  strings: { overtones: [1, 0.5, 0.35, 0.2, 0.12, 0.08], attack: 0.25, decay: 6 },
  piano: { overtones: [1, 0.45, 0.2, 0.12, 0.05], attack: 0.004, decay: 0.9 },
  pluck: { overtones: [1, 0.6, 0.4, 0.3, 0.2, 0.1], attack: 0.002, decay: 0.25 },
  glass: { overtones: [1, 0, 0.1, 0.35, 0, 0.15], attack: 0.08, decay: 1.6 },
  brass: { overtones: [0.8, 1, 0.8, 0.5, 0.35, 0.2, 0.1], attack: 0.05, decay: 1.2 },
  synth: { overtones: [1, 0.5, 0.33, 0.25, 0.2, 0.17, 0.14, 0.12], attack: 0.005, decay: 0.4 },
  bass: { overtones: [1, 0.4, 0.15], attack: 0.01, decay: 1.5 },
};

/** Adds a tone. What rings past the last bar comes in again at the first, so that the repeat has no gap. */
function play(
  wave: Wave,
  instrument: keyof typeof instruments,
  pitch: number,
  second: number,
  seconds: number,
  loudness: number,
): void {
  const { attack, decay } = instruments[instrument];
  const shape = oneTurn(instrument);
  const length = Math.round((seconds + 0.3) * samplesPerSecond);
  const start = Math.round(second * samplesPerSecond);
  const fade = Math.exp(-1 / (decay * samplesPerSecond));
  const stepSize = (pitch * shape.length) / samplesPerSecond;
  let strength = loudness;
  for (let i = 0, place = 0; i < length; i++, place += stepSize) {
    const time = i / samplesPerSecond;
    const edge = Math.min(1, time / attack, (length - i) / (0.3 * samplesPerSecond));
    wave[(start + i) % wave.length]! += shape[Math.floor(place) % shape.length]! * strength * edge;
    strength *= fade;
  }
}

const turns = new Map<string, Float32Array>();

function oneTurn(instrument: keyof typeof instruments): Float32Array {
  let turn = turns.get(instrument);
  if (!turn) {
    const { overtones } = instruments[instrument];
    turn = Float32Array.from({ length: 2048 }, (_, i) =>
      overtones.reduce(
        (sum, strength, n) => sum + strength * Math.sin((2 * Math.PI * (n + 1) * i) / 2048),
        0,
      ),
    );
    turns.set(instrument, turn);
  }
  return turn;
}

function drum(wave: Wave, dice: Dice, start: number, beat: number, drive: number): void {
  for (let half = 0; half < 8; half++) {
    const at = start + (half * beat) / 2;
    if (half % 4 === 0 || (drive > 0.6 && half % 2 === 0)) layOver(wave, kick, at, 0.5 * drive);
    if (half % 4 === 2 && drive > 0.4) layOver(wave, snare, at, 0.3 * drive);
    if (dice.chance(drive)) layOver(wave, hat, at, 0.1 * drive);
  }
}

const kick = silence(0.3).map((_, i) => {
  const time = i / samplesPerSecond;
  return Math.sin(2 * Math.PI * (45 * time + 6 * (1 - Math.exp(-time * 25)))) * Math.exp(-time * 12);
});
const noise = diceOf("drums");
const snare = silence(0.2).map((_, i) => noise.between(-1, 1) * Math.exp((-i / samplesPerSecond) * 22));
const hat = silence(0.06).map((_, i) => noise.between(-1, 1) * Math.exp((-i / samplesPerSecond) * 80));
