import sharp from "sharp";
import { darker } from "./colours.ts";
import { diceOf } from "./dice.ts";
import { svg } from "./painting.ts";

/** Every picture ends in a strip that says what it was made from. It takes this share of the shorter side. */
const share = 0.13;

export function stripHeight(width: number, height: number): number {
  return 2 * Math.round((Math.min(width, height) * share) / 2);
}

/** The picture alone, for when it comes back as a reference. A photo from elsewhere loses its lower edge. */
export async function withoutStrip(picture: Uint8Array): Promise<Buffer> {
  const { width, height } = await sharp(picture).metadata();
  return sharp(picture)
    .extract({ left: 0, top: 0, width, height: height - stripHeight(width, height) - 1 })
    .jpeg({ quality: 92 })
    .toBuffer();
}

export interface Caption {
  width: number;
  height: number;
  words: string;
  /** Spoken words stand out. */
  spoken?: boolean;
  seed: number;
  references: Uint8Array[];
}

export async function drawCaption({
  width,
  height,
  words,
  spoken,
  seed,
  references,
}: Caption): Promise<Buffer> {
  const accent = diceOf(seed).pick(["#e0a458", "#6cb4c4", "#d9776a", "#8fbf7f", "#b296d6", "#e3c96b"]);
  const edge = height * 0.2;
  const thumbnail = height - 2 * edge;
  const shown = references.slice(0, Math.floor((width * 0.4) / (thumbnail * 1.15)));
  const pictures = await Promise.all(
    shown.map(async (file, i) => {
      const small = await sharp(file)
        .resize(Math.round(thumbnail), Math.round(thumbnail), { fit: "cover", position: "top" })
        .jpeg()
        .toBuffer();
      const x = width - edge - (shown.length - i) * thumbnail * 1.15;
      return `<image x="${x}" y="${edge}" width="${thumbnail}" height="${thumbnail}" href="data:image/jpeg;base64,${small.toString("base64")}"/>`;
    }),
  );
  const room = width - 3 * edge - shown.length * thumbnail * 1.15;
  const told = telling(words);
  // The fewer the words, the larger they are written.
  const fitting = [
    { share: 0.36, most: 1 },
    { share: 0.29, most: 2 },
  ].find(({ share, most }) => wrap(told, lettersIn(room, height * share), 9).length <= most);
  const { share: part, most } = fitting ?? { share: 0.235, most: 2 };
  const size = height * part;
  const lines = wrap(told, lettersIn(room, size), most);
  const first = lines.length === 1 ? 0.52 : 0.36;
  const text = lines.map(
    (line, i) => `<text x="${edge * 1.4}" y="${height * (first + i * 0.32)}">${escaped(line)}</text>`,
  );
  return svg(
    width,
    height,
    `<rect width="${width}" height="${height}" fill="#14161c"/><rect width="${width}" height="${Math.max(2, height * 0.035)}" fill="${accent}"/>
    <g font-family="Inter, Helvetica, Arial, DejaVu Sans, sans-serif" font-size="${size}" fill="${spoken ? "#ffe9b8" : "#eceae4"}" ${spoken ? 'font-style="italic"' : ""}>${text.join("")}</g>
    <text x="${edge * 1.4}" y="${height * 0.89}" font-family="monospace" font-size="${height * 0.14}" fill="${darker(accent, 0.25)}">seed ${seed}</text>${pictures.join("")}`,
  );
}

function lettersIn(width: number, size: number): number {
  return Math.floor(width / (size * 0.56));
}

/** The sentences that tell this picture from others. Many prompts begin with the same words on light and lens. */
function telling(words: string): string {
  const sentences = words.split(/(?<=[.!?])\s+/);
  const own = sentences.filter((sentence) => !cameraTalk.test(sentence));
  return (own.length > 0 ? own : sentences).join(" ");
}

const cameraTalk =
  /headshot|lighting|sharp focus|photorealistic|orientation|film grain|photographic grain|\blens\b|no people|ambient room tone/i;

function wrap(words: string, letters: number, most: number): string[] {
  const lines: string[] = [""];
  for (const word of words.split(/\s+/)) {
    const line = lines.at(-1)!;
    if (line && line.length + word.length + 1 > letters) lines.push(word);
    else lines[lines.length - 1] = line ? `${line} ${word}` : word;
  }
  if (lines.length <= most) return lines;
  return [...lines.slice(0, most - 1), `${lines[most - 1]!.slice(0, letters - 1)}…`];
}

function escaped(text: string): string {
  // Some control characters may not stand in XML at all.
  return text
    .replace(/[\u0000-\u001f\ufffe\uffff]/g, " ")
    .toWellFormed()
    .replace(/&/g, "&amp;")
    .replace(/</g, "&lt;");
}
