import { readFile, writeFile } from "node:fs/promises";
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
  /** 2 is twice as fast. */
  pace?: number;
}

export interface Speech extends Voice {
  text: string;
}

/** Speaks several lines at once, because starting the speaker takes longer than a line. */
export async function speakAll(speeches: Speech[]): Promise<Wave[]> {
  const readable = speeches.filter(({ text }) => /[\p{L}\p{N}]/u.test(text));
  const speaker = readable.length > 0 ? await findSpeaker() : undefined;
  const spoken = speaker ? await inWorkFolder((folder) => speakIn(folder, readable, speaker)) : [];
  return speeches.map((speech) => {
    const wave = spoken[readable.indexOf(speech)];
    // Writing that the speaker can't read, such as Chinese, is passed over in silence.
    return wave && wave.length > 0 ? level(wave, 0.85) : silence(0.5);
  });
}

async function speakIn(folder: string, speeches: Speech[], speaker: SpeakIn): Promise<Wave[]> {
  const file = (name: string) => path.join(folder, name);
  await Promise.all(
    speeches.map(({ text }, i) => writeFile(file(`line${i}.txt`), text.replace(/\s+/g, " "))),
  );
  await speaker(folder, speeches);
  return Promise.all(speeches.map(async (_, i) => fromBytes(await readFile(file(`line${i}.raw`)))));
}

const raw = `-ac 1 -ar ${samplesPerSecond} -f f32le`.split(" ");

async function speakWithFfmpeg(folder: string, speeches: Speech[]): Promise<void> {
  const inputs: string[] = [];
  const outputs: string[] = [];
  speeches.forEach((speech, i) => {
    const dice = diceOf(speech.seed);
    const speaker = speakerFor(speech, dice);
    const pitch = dice.between(speaker.lowest, speaker.highest);
    const pace = (speech.pace ?? 1) * dice.between(0.94, 1.06);
    // Played faster or slower, a voice gets another throat; the tempo is then put right again.
    const throat = `aresample=16000,asetrate=${Math.round(16000 * pitch)},atempo=${pace / pitch}`;
    inputs.push("-f", "lavfi", "-i", `flite=textfile=line${i}.txt:voice=${speaker.name}`);
    outputs.push("-map", `${i}:a`, "-af", throat, ...raw, `line${i}.raw`);
  });
  await ffmpeg([...inputs, ...outputs], { folder });
}

/** A speaker of ffmpeg's, and how much lower and higher the voice can be made before words get lost. */
interface Speaker {
  name: string;
  lowest: number;
  highest: number;
}

const woman: Speaker = { name: "slt", lowest: 0.86, highest: 1.1 };
const american: Speaker = { name: "rms", lowest: 0.9, highest: 1.2 };
const scotsman: Speaker = { name: "awb", lowest: 1, highest: 1.2 };

function speakerFor({ gender = "", accent = "" }: Voice, dice: Dice): Speaker {
  if (isFemale(gender) ?? dice.chance(0.5)) return woman;
  if (/brit|scot|irish|english|australian|welsh/i.test(accent)) return scotsman;
  return accent || dice.chance(0.6) ? american : scotsman;
}

function isFemale(gender: string): boolean | undefined {
  if (/female|woman|girl/i.test(gender)) return true;
  return /male|man|boy/i.test(gender) ? false : undefined;
}

type SpeakIn = (folder: string, speeches: Speech[]) => Promise<void>;

/** Some builds of ffmpeg, Homebrew's among them, can't speak. A machine where nothing can gets silent films. */
let found: Promise<SpeakIn | undefined> | undefined;
function findSpeaker(): Promise<SpeakIn | undefined> {
  found ??= (async () => {
    const answer = await ffmpeg(["-h", "filter=flite"]);
    if (!answer.includes("Unknown filter")) return speakWithFfmpeg;
    const installed = await run("espeak-ng", ["--version"]).catch(() => undefined);
    if (installed) return speakWithEspeak;
    console.error("[sandbox] Nobody can speak on this machine. Install espeak-ng to hear them.");
    return undefined;
  })();
  return found;
}

async function speakWithEspeak(folder: string, speeches: Speech[]): Promise<void> {
  const speakOne = async ({ gender = "", accent = "", seed, pace = 1 }: Speech, i: number) => {
    const dice = diceOf(seed);
    const language = /brit|english/i.test(accent)
      ? "en-gb"
      : /scot/i.test(accent)
        ? "en-gb-scotland"
        : "en-us";
    const female = isFemale(gender) ?? dice.chance(0.5);
    const voice = `${language}+${female ? `f${dice.whole(1, 5)}` : `m${dice.whole(1, 7)}`}`;
    const sound = ["-p", dice.whole(30, 65), "-s", Math.round(pace * dice.between(145, 175))].map(String);
    await run("espeak-ng", ["-v", voice, ...sound, "-f", `line${i}.txt`, "-w", `line${i}.wav`], { folder });
    await ffmpeg(["-i", `line${i}.wav`, ...raw, `line${i}.raw`], { folder });
  };
  await Promise.all(speeches.map(speakOne));
}
