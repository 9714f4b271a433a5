import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import sharp from "sharp";
import type { Album, Contents } from "./album.ts";
import { drawCaption, stripHeight, withoutStrip } from "./caption.ts";
import { type Line, linesIn, withoutLines } from "./dialogue.ts";
import { diceOf } from "./dice.ts";
import { ffmpeg, inWorkFolder } from "./ffmpeg.ts";
import { dressed, isSamePerson, type Look, lookFrom } from "./looks.ts";
import { type Layer, layer, type Painting, paint } from "./painting.ts";
import { peopleIn, placeOf, readPrompt, rolesOf, wordsAbout } from "./prompts.ts";
import { mixShots, speakShots, type TimedLine } from "./soundtrack.ts";
import { samplesPerSecond, toBytes } from "./wave.ts";
import { isWomansName } from "./womens-names.ts";

export interface VideoOrder {
  shots: { prompt: string; seconds: number }[];
  width: number;
  height: number;
  seed: number;
  sound: boolean;
  firstFrame?: Uint8Array;
  lastFrame?: Uint8Array;
  /** The people whom prompts call `@Element1`, `@Element2`… */
  elements?: Uint8Array[];
  /** In the order in which the prompt counts them. */
  references?: Uint8Array[];
}

interface Shot<Said extends Line = Line> {
  prompt: string;
  seconds: number;
  lines: Said[];
}

/** A still that is seen for some frames. */
interface Still {
  picture: Layer;
  frames: number;
}

const framesPerSecond = 24;

/** A video of exactly the length, shape and sound asked for. It shows what each shot says, the camera moves, and its
 *  people speak their lines. */
export async function makeVideo(order: VideoOrder, album: Album): Promise<Buffer> {
  const { width, height, sound } = order;
  const strip = stripHeight(width, height);
  const written = order.shots.map((shot) => ({ ...shot, lines: linesIn(shot.prompt) }));
  const [{ scenes, contents }, spoken] = await Promise.all([
    paintShots(order, written, height - strip, album),
    speakShots(written, sound),
  ]);
  const shots = written.map((shot, i) => ({ ...shot, lines: spoken[i]! }));
  const captions = (await Promise.all(shots.map((shot) => captionsOf(order, shot, strip)))).flat();
  const last = scenes.at(-1)!.picture;
  await album.remember(await lastFrameOf(last, scenes.length, width, captions.at(-1)!.picture), contents);
  return encode(scenes, captions, width, sound ? toBytes(mixShots(shots)) : undefined);
}

/** The stills are wider than the frame, so that the camera can travel along them. */
async function paintShots(
  order: VideoOrder,
  shots: Shot[],
  height: number,
  album: Album,
): Promise<{ scenes: Still[]; contents: Contents }> {
  const { seed, elements = [], references = [] } = order;
  const width = 2 * Math.round(order.width * 0.57);
  const whole = shots.map((shot) => shot.prompt).join("\n");
  const roles = rolesOf(whole, readPrompt(whole), references.length);
  const known = await Promise.all(references.map((reference) => album.contentsOf(reference)));
  const cast = (await Promise.all(elements.map((element) => album.contentsOf(element)))).map(
    ({ people }) => people[0]!,
  );
  const firstFrame = order.firstFrame ?? references[roles.indexOf("opening")];
  const opening = firstFrame && (await album.contentsOf(firstFrame));
  const place =
    known[roles.indexOf("place")]?.place ?? opening?.place ?? placeOf(readPrompt(whole).subject, seed);
  const sent = known.flatMap(({ people }, i) => (roles[i] === "person" ? people.slice(0, 1) : []));

  const paintings = shots.map((shot, i): Painting => {
    const view = readPrompt(withoutLines(shot.prompt));
    const numbers = new Set([...shot.prompt.matchAll(/@Element(\d+)/gi)].map((match) => Number(match[1])));
    const cited = [...numbers].flatMap((number) => {
      const look = cast[number - 1];
      const before = opening?.people.find((person) => look && isSamePerson(person, look)) ?? look;
      return before ? dressed(before, wordsAbout(whole, "Element", number)) : [];
    });
    const people = [cited, sent, opening?.people ?? [], speakersOf(shot), peopleIn(view.subject, seed)];
    return {
      width,
      height,
      dice: diceOf(seed + i),
      place,
      people: view.framing === "place" ? [] : (people.find((group) => group.length > 0) ?? []),
      framing: view.framing,
      pose: view.pose,
    };
  });
  const stills = await Promise.all(
    paintings.map((painting, i) =>
      i === 0 && firstFrame ? photograph(firstFrame, width, height) : paint(painting),
    ),
  );
  const scenes = shots.map((shot, i) => ({
    picture: stills[i]!,
    frames: Math.round(shot.seconds * framesPerSecond),
  }));
  const last = scenes.at(-1)!;
  if (order.lastFrame) {
    const frames = Math.round(Math.min(framesPerSecond, last.frames / 3));
    last.frames -= frames;
    scenes.push({ picture: await photograph(order.lastFrame, width, height), frames });
  }
  const { people } = paintings.at(-1)!;
  return { scenes, contents: { people, place } };
}

/** Without pictures of them, people look the way their names sound. */
function speakersOf({ lines }: Shot): Look[] {
  const names = new Set(lines.filter((line) => !line.voiceOver && line.speaker).map((line) => line.speaker));
  return [...names].map((name) => lookFrom(isWomansName(name) ? "woman" : "man", name));
}

async function photograph(picture: Uint8Array, width: number, height: number): Promise<Layer> {
  return layer(
    sharp(await withoutStrip(picture))
      .resize(width, height, { fit: "cover" })
      .removeAlpha(),
  );
}

/** What the shot shows, and each line while it is spoken. */
async function captionsOf(
  order: VideoOrder,
  { prompt, seconds, lines }: Shot<TimedLine>,
  height: number,
): Promise<Still[]> {
  const { width, seed, references = [], elements = [] } = order;
  const draw = async (words: string, spoken: boolean) => {
    const pictures = [...(order.firstFrame ? [order.firstFrame] : []), ...elements, ...references];
    return layer(
      sharp(await drawCaption({ width, height, words, spoken, seed, references: pictures })).removeAlpha(),
    );
  };
  const subject = withoutLines(ownWords(prompt, order)) || prompt;
  const total = Math.round(seconds * framesPerSecond);
  const stills: Still[] = [];
  let shown = 0;
  const showUntil = async (second: number, words: string, spoken: boolean) => {
    const frames = Math.min(total, Math.round(second * framesPerSecond)) - shown;
    if (frames <= 0) return;
    stills.push({ picture: await draw(words, spoken), frames });
    shown += frames;
  };
  for (const { speaker, text, at, seconds: long } of lines) {
    await showUntil(at, subject, false);
    await showUntil(at + long, speaker && !speaker.startsWith("@") ? `${speaker}: ${text}` : text, true);
  }
  await showUntil(seconds, subject, false);
  return stills;
}

/** Shots of one scene often begin with the same words on its style. */
function ownWords(prompt: string, { shots }: VideoOrder): string {
  const { subject } = readPrompt(prompt);
  const first = subject.match(/^.*?[.!?]\s+/)?.[0];
  const shared = shots.length > 1 && first && shots.every((shot) => shot.prompt.startsWith(first.trim()));
  return shared ? subject.slice(first.length) : subject;
}

/** The camera goes to the right in one shot and back in the next. */
const goesRight = (scene: number) => scene % 2 === 0;

async function lastFrameOf(stage: Layer, scenes: number, width: number, caption: Layer): Promise<Buffer> {
  const { raw } = stage;
  const left = goesRight(scenes - 1) ? raw.width - width : 0;
  const seen = await layer(sharp(stage.input, { raw }).extract({ left, top: 0, width, height: raw.height }));
  const height = raw.height + caption.raw.height;
  return sharp({ create: { width, height, channels: 3, background: "#000000" } })
    .composite([
      { ...seen, left: 0, top: 0 },
      { ...caption, left: 0, top: raw.height },
    ])
    .png({ compressionLevel: 0 })
    .toBuffer();
}

function encode(scenes: Still[], captions: Still[], width: number, sound?: Uint8Array): Promise<Buffer> {
  return inWorkFolder(async (folder) => {
    const stills = [...scenes, ...captions];
    await Promise.all(
      stills.map(({ picture }, i) => writeFile(path.join(folder, `still${i}`), picture.input)),
    );
    const inputs = stills.flatMap(({ picture: { raw } }, i) => {
      const size = `${raw.width}x${raw.height}`;
      return [
        "-f",
        "rawvideo",
        "-framerate",
        String(framesPerSecond),
        "-pixel_format",
        "rgb24",
        "-video_size",
        size,
        "-i",
        `still${i}`,
      ];
    });
    const held = stills.map(({ frames }, i) => {
      const way = goesRight(i) ? `n/${frames}` : `(1-n/${frames})`;
      const travel = i < scenes.length ? `,crop=w=${width}:h=ih:x=(iw-ow)*${way}:y=0` : "";
      return `[${i}]format=yuv420p,loop=-1:1,trim=end_frame=${frames},setpts=N/${framesPerSecond}/TB${travel},setsar=1[v${i}]`;
    });
    const names = stills.map((_, i) => `[v${i}]`);
    const evenly = `settb=1/${framesPerSecond},setpts=N`;
    const graph = [
      ...held,
      `${names.slice(0, scenes.length).join("")}concat=n=${scenes.length},${evenly}[stage]`,
      `${names.slice(scenes.length).join("")}concat=n=${captions.length},${evenly}[strip]`,
      "[stage][strip]vstack[video]",
    ].join(";");
    const audio = ["-f", "f32le", "-ar", String(samplesPerSecond), "-ac", "1", "-i", "pipe:0"];
    await ffmpeg(
      [
        ...inputs,
        ...(sound ? audio : []),
        ...["-filter_complex_threads", "1", "-filter_complex", graph, "-map", "[video]", ...videoCodec],
        ...(sound ? ["-map", `${stills.length}:a`, ...audioCodec] : []),
        "video.mp4",
      ],
      { folder, input: sound },
    );
    return readFile(path.join(folder, "video.mp4"));
  });
}

/** Fast before small: whole films are made with it in tests. */
export const videoCodec =
  "-c:v libx264 -preset ultrafast -crf 26 -threads 2 -pix_fmt yuv420p -movflags +faststart".split(" ");
export const audioCodec = "-c:a aac -b:a 128k -ar 44100 -ac 2".split(" ");
