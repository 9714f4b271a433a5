import { writeFile } from "node:fs/promises";
import path from "node:path";
import { type Dice, diceOf } from "./dice.ts";
import { ffmpeg, inWorkFolder, run } from "./ffmpeg.ts";
import { fromBytes, level, samplesPerSecond, silence, type Wave } from "./wave.ts";

export interface Voice {
  /** "female" or "male"; anything else leaves it to the seed. */
  gender?: string;
  /** "british", "scottish", "american"… */
  accent?: string;
  /** Whose voice it is: a name or a number. */
  seed: string | number;
}

export async function speechWave(text: string, voice: Voice): Promise<Wave> {
  const words = text.replace(/\s+/g, " ").trim();
  if (!/[\p{L}\p{N}]/u.test(words)) return silence(0.5);
  const wave = await inWorkFolder(async (folder) => {
    await writeFile(path.join(folder, "line.txt"), words);
    return fromBytes(await ((await ffmpegSpeaks()) ? speakWithFfmpeg : speakWithEspeak)(folder, voice));
  });
  // Writing that the voice can't read, such as Chinese, is passed over in silence.
  return wave.length > 0 ? level(wave, 0.85) : silence(0.5);
}

const raw = ["-ac", "1", "-ar", String(samplesPerSecond), "-f", "f32le", "pipe:1"];

async function speakWithFfmpeg(folder: string, voice: Voice): Promise<Buffer> {
  const dice = diceOf(voice.seed);
  const speaker = speakerFor(voice, dice);
  const pitch = dice.between(speaker.lowest, speaker.highest);
  const pace = dice.between(0.92, 1.08);
  // Played faster or slower, a voice gets another throat; the tempo is then put right again.
  const filters = `aresample=16000,asetrate=${Math.round(16000 * pitch)},atempo=${pace / pitch}`;
  return ffmpeg(
    ["-f", "lavfi", "-i", `flite=textfile=line.txt:voice=${speaker.name}`, "-af", filters, ...raw],
    { folder },
  );
}

interface Speaker {
  name: string;
  lowest: number;
  highest: number;
}

const women: Speaker[] = [{ name: "slt", lowest: 0.92, highest: 1.2 }];
const americanMen: Speaker[] = [
  { name: "rms", lowest: 0.88, highest: 1.1 },
  { name: "kal16", lowest: 0.85, highest: 1.05 },
];
const scotsmen: Speaker[] = [{ name: "awb", lowest: 0.86, highest: 1.08 }];

function speakerFor({ gender = "", accent = "" }: Voice, dice: Dice): Speaker {
  const female = isFemale(gender) ?? dice.chance(0.5);
  if (female) return dice.pick(women);
  if (/brit|scot|irish|english|australian|welsh/i.test(accent)) return dice.pick(scotsmen);
  return dice.pick(accent ? americanMen : [...americanMen, ...scotsmen]);
}

export function isFemale(gender: string): boolean | undefined {
  if (/female|woman|girl/i.test(gender)) return true;
  return /male|man|boy/i.test(gender) ? false : undefined;
}

/** Some builds of ffmpeg, Homebrew's among them, can't speak. */
let speaks: Promise<boolean> | undefined;
function ffmpegSpeaks(): Promise<boolean> {
  speaks ??= ffmpeg(["-h", "filter=flite"]).then(
    (answer) => !answer.includes("Unknown filter"),
    () => false,
  );
  return speaks;
}

async function speakWithEspeak(folder: string, { gender = "", accent = "", seed }: Voice): Promise<Buffer> {
  const dice = diceOf(seed);
  const language = /brit|english/i.test(accent) ? "en-gb" : /scot/i.test(accent) ? "en-gb-scotland" : "en-us";
  const female = isFemale(gender) ?? dice.chance(0.5);
  const voice = `${language}+${female ? `f${dice.whole(1, 5)}` : `m${dice.whole(1, 7)}`}`;
  const options = ["-v", voice, "-p", dice.whole(30, 65), "-s", dice.whole(145, 175)].map(String);
  const spoken = await run("espeak-ng", [...options, "-f", "line.txt", "--stdout"], { folder });
  return ffmpeg(["-i", "pipe:0", ...raw], { input: spoken });
}
