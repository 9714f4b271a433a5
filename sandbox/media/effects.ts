/*
 * Makes a noise that suits a prompt out of filtered chance and sine waves. The prompt is tested
 * against a table of recipes, and the rushes, hums and hits of the chosen ones are laid over one
 * another in a single wave, which is levelled at the end. One dice, seeded with the prompt, runs
 * through all of it, so the order of the steps is part of the result: one draw more shifts what
 * comes after it.
 */
import { type Dice, diceOf } from "./dice.ts";
import { layOver, level, samplesPerSecond, silence, type Wave } from "./wave.ts";

/** What a sound is made of. `from` and `to` bound the pitches of a rush of air in hertz. */
interface Sound {
  /**
   * Keep the `g` flag off: the table lives on between calls, and `test` on a global expression
   * starts where it last stopped.
   */
  words: RegExp;
  /** A steady rush: rain, wind, waves. `swell` is how many seconds it takes to rise and fall. */
  rush?: { from: number; to: number; loudness: number; swell?: number };
  /** Something that happens again and again. `every` is in seconds; without it, once. */
  hit?: {
    every?: number;
    /**
     * Seconds by which a gap may be shorter or longer: rain with 0.12 and 0.1 falls every 0.02 to
     * 0.22 seconds.
     */
    loose?: number;
    from: number;
    to: number;
    /**
     * Seconds until the hit has sunk to about 37 per cent.
     */
    decay: number;
    tone?: number;
    loudness?: number;
  };
  /** A hum that goes on: an engine, a drone. */
  hum?: { tone: number; loudness: number; wobble?: number };
}

/**
 * The order is a ranking, because no more than the first two matches are heard: "storm at sea with
 * wind" gives thunder and waves, and the wind is dropped.
 */
const sounds: Sound[] = [
  {
    words: /thunder|storm/i,
    rush: { from: 300, to: 7000, loudness: 0.2 },
    hit: { every: 6, loose: 3, from: 20, to: 180, decay: 1.8 },
  },
  {
    words: /rain|drizzle|shower/i,
    rush: { from: 900, to: 9000, loudness: 0.5 },
    hit: { every: 0.12, loose: 0.1, from: 1500, to: 6000, decay: 0.012, loudness: 0.3 },
  },
  {
    words: /wave|sea|ocean|surf|harbou?r|beach|shore/i,
    rush: { from: 120, to: 3500, loudness: 0.7, swell: 6 },
  },
  { words: /wind|breeze|gust|desert|mountain|snow/i, rush: { from: 150, to: 900, loudness: 0.7, swell: 4 } },
  { words: /explo|blast|bomb/i, hit: { from: 20, to: 900, decay: 0.9 } },
  { words: /gun ?shot|shoot|bang/i, hit: { from: 80, to: 6000, decay: 0.18 } },
  { words: /foot ?step|walk/i, hit: { every: 0.55, loose: 0.04, from: 60, to: 900, decay: 0.05 } },
  { words: /knock/i, hit: { every: 0.28, loose: 0.02, from: 90, to: 1200, decay: 0.04, tone: 180 } },
  { words: /door|slam|thud/i, hit: { from: 30, to: 700, decay: 0.22, tone: 70 } },
  { words: /clock|tick/i, hit: { every: 0.5, from: 1800, to: 7000, decay: 0.012, tone: 2100 } },
  { words: /heart ?beat/i, hit: { every: 0.45, loose: 0.12, from: 20, to: 120, decay: 0.09, tone: 50 } },
  {
    words: /phone|ring|alarm|bell|chime/i,
    hit: { every: 0.9, from: 2000, to: 4000, decay: 0.5, tone: 1320 },
  },
  {
    words: /bird|forest|garden|morning|meadow/i,
    rush: { from: 400, to: 2500, loudness: 0.08, swell: 5 },
    hit: { every: 0.7, loose: 0.6, from: 3000, to: 5000, decay: 0.07, tone: 3400, loudness: 0.5 },
  },
  {
    words: /cricket|night/i,
    rush: { from: 100, to: 500, loudness: 0.12 },
    hit: { every: 0.09, loose: 0.02, from: 4000, to: 5200, decay: 0.015, tone: 4600, loudness: 0.25 },
  },
  { words: /keyboard|typ(e|ing)/i, hit: { every: 0.14, loose: 0.1, from: 1200, to: 5000, decay: 0.015 } },
  {
    words: /fire|crackl/i,
    rush: { from: 80, to: 700, loudness: 0.3, swell: 2 },
    hit: { every: 0.15, loose: 0.14, from: 1500, to: 8000, decay: 0.008, loudness: 0.7 },
  },
  { words: /glass|shatter|break/i, hit: { from: 2500, to: 11000, decay: 0.25, tone: 3900 } },
  { words: /whoosh|swoosh|sweep/i, rush: { from: 300, to: 4000, loudness: 0.9, swell: 1.2 } },
  {
    words: /engine|car|truck|traffic|street|road|motor/i,
    hum: { tone: 62, loudness: 0.4, wobble: 0.4 },
    rush: { from: 60, to: 700, loudness: 0.35, swell: 5 },
  },
  {
    words: /train|railway|station/i,
    hit: { every: 0.4, loose: 0.02, from: 80, to: 1500, decay: 0.07 },
    rush: { from: 60, to: 900, loudness: 0.3 },
  },
  {
    words: /crowd|people|market|bar|caf|restaurant|party/i,
    rush: { from: 200, to: 1600, loudness: 0.4, swell: 1.5 },
  },
  {
    words: /space|ship|machine|hum|server|electr/i,
    hum: { tone: 55, loudness: 0.5, wobble: 0.2 },
    rush: { from: 80, to: 400, loudness: 0.15 },
  },
];

/** A quiet room. */
const roomTone: Sound = { words: /./, rush: { from: 60, to: 600, loudness: 0.25, swell: 7 } };

/** What the words sound like; several things at once when they name several. */
export function effectWave(prompt: string, seconds: number): Wave {
  const heard = sounds.filter((sound) => sound.words.test(prompt)).slice(0, 2);
  const dice = diceOf(prompt);
  const wave = silence(seconds);
  for (const { rush, hit, hum } of heard.length > 0 ? heard : [roomTone]) {
    if (rush) layOver(wave, rushOf(dice, seconds, rush), 0);
    if (hum) layOver(wave, humOf(seconds, hum), 0);
    if (hit) {
      // Built once and laid down again and again, so repeats differ in time and loudness but not
      // in timbre.
      const one = hitOf(dice, hit);
      const step = () => (hit.every ?? seconds) + dice.between(-1, 1) * (hit.loose ?? 0);
      // The floor of 0.02 keeps the loop moving when `loose` comes close to `every`: a crackling
      // fire could otherwise step by 0.01. Without `every` the step is the whole length, so the
      // second hit falls past the end.
      for (let at = 0.02; at < seconds; at += Math.max(0.02, step())) {
        layOver(wave, one, at, (hit.loudness ?? 1) * dice.between(0.7, 1));
      }
    }
  }
  return level(wave, 0.8);
}

function rushOf(
  dice: Dice,
  seconds: number,
  { from, to, loudness, swell }: NonNullable<Sound["rush"]>,
): Wave {
  const air = level(airBetween(dice, silence(seconds), from, to), loudness);
  if (!swell) return air;
  // The factor runs from 0.2 to 1 and never above, so the swell cannot exceed the loudness set
  // before. With a swell of 6 the waves start at their quietest and are fullest after 3 seconds.
  return air.map(
    (sample, i) => sample * (0.6 - 0.4 * Math.cos((2 * Math.PI * i) / samplesPerSecond / swell)),
  );
}

function hitOf(dice: Dice, { from, to, decay, tone }: NonNullable<Sound["hit"]>): Wave {
  // After six decays about 0.25 per cent is left, so the cut at the end is not heard as a click.
  const air = level(airBetween(dice, silence(decay * 6), from, to), 1);
  return air.map((sample, i) => {
    const time = i / samplesPerSecond;
    // Without a tone the noise takes this place too, and the two shares add up to the full sample.
    const ringing = tone ? Math.sin(2 * Math.PI * tone * time) : sample;
    return (0.35 * sample + 0.65 * ringing) * Math.exp(-time / decay);
  });
}

function humOf(seconds: number, { tone, loudness, wobble = 0 }: NonNullable<Sound["hum"]>): Wave {
  return silence(seconds).map((_, i) => {
    const turn = 2 * Math.PI * (i / samplesPerSecond) * tone;
    // The wobble is tied to the pitch: a tone of 62 swells about every 1.45 seconds.
    const slow = 1 + wobble * Math.sin(turn / 90);
    return loudness * slow * (Math.sin(turn) + 0.5 * Math.sin(2 * turn) + 0.25 * Math.sin(3.01 * turn)) * 0.6;
  });
}

/** Noise with what lies below `from` and above `to` taken away. */
function airBetween(dice: Dice, wave: Wave, from: number, to: number): Wave {
  const low = 1 - Math.exp((-2 * Math.PI * from) / samplesPerSecond);
  const high = 1 - Math.exp((-2 * Math.PI * to) / samplesPerSecond);
  let slow = 0;
  let fast = 0;
  return wave.map(() => {
    // `fast` follows the noise up to the upper pitch and `slow` follows `fast` up to the lower
    // one; their difference is the band between. Both carry over from sample to sample, so the
    // samples must be made in order.
    fast += high * (dice.between(-1, 1) - fast);
    slow += low * (fast - slow);
    return fast - slow;
  });
}
