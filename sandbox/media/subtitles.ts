import sharp from "sharp";
import { framesPerSecond } from "./film.ts";
import { type Layer, layer, svg } from "./painting.ts";
import type { TimedLine } from "./soundtrack.ts";

/** Words over the picture, from one frame of the film up to another. */
export interface Subtitle {
  picture: Layer;
  left: number;
  top: number;
  from: number;
  to: number;
}

/** What is said in a shot, while it is said. The last frame of a shot shows no words: the next take may begin with it. */
export async function subtitlesOf(
  shot: { lines: TimedLine[]; seconds: number },
  start: number,
  width: number,
  height: number,
): Promise<Subtitle[]> {
  const size = Math.min(height * 0.05, width * 0.06);
  const letters = Math.floor((width * 0.84) / (size * 0.54));
  const end = Math.round((start + shot.seconds) * framesPerSecond) - 1;
  const shown = shot.lines.flatMap(({ text, at, seconds }) => {
    const pages = pagesOf(text, letters);
    const all = pages.reduce((sum, rows) => sum + rows.join(" ").length, 0);
    let from = start + at;
    return pages.map((rows) => {
      const to = from + (seconds * rows.join(" ").length) / all;
      const page = { rows, from: Math.round(from * framesPerSecond), to: Math.round(to * framesPerSecond) };
      from = to;
      return { ...page, to: Math.min(page.to, end) };
    });
  });
  return Promise.all(
    shown
      .filter(({ from, to }) => to > from)
      .map(async ({ rows, from, to }) => {
        const tall = 2 * Math.ceil(size * (rows.length * 0.65 + 0.4));
        const picture = await layer(sharp(lettering(rows, size, width, tall)));
        return { picture, left: 0, top: 2 * Math.floor((height * 0.96 - tall) / 2), from, to };
      }),
  );
}

function lettering(rows: string[], size: number, width: number, height: number): Buffer {
  const text = rows
    .map((row, i) => `<text x="${width / 2}" y="${size * (1.15 + i * 1.3)}">${escaped(row)}</text>`)
    .join("");
  const shadow = `<filter id="soft" x="-10%" width="120%" y="-30%" height="160%"><feGaussianBlur stdDeviation="${size * 0.07}"/></filter>
    <g filter="url(#soft)" fill="#000000" stroke="#000000" stroke-width="${size * 0.1}" opacity=".75">${text}</g>`;
  return svg(
    width,
    height,
    `<g font-family="Inter, Helvetica Neue, Helvetica, Arial, DejaVu Sans, sans-serif" font-size="${size}" font-weight="500" text-anchor="middle" fill="#ffffff">${shadow}${text}</g>`,
  );
}

/** Two rows at a time, each as long as the other where it goes. */
function pagesOf(text: string, letters: number): string[][] {
  const words = text.split(/\s+/);
  const count = Math.ceil(text.length / letters);
  const even = Math.max(Math.ceil(text.length / count) + 4, ...words.map((word) => word.length));
  const rows = [""];
  for (const word of words) {
    const row = rows.at(-1)!;
    if (row && row.length + word.length + 1 > Math.min(even, letters)) rows.push(word);
    else rows[rows.length - 1] = row ? `${row} ${word}` : word;
  }
  return Array.from({ length: Math.ceil(rows.length / 2) }, (_, i) => rows.slice(i * 2, i * 2 + 2));
}

function escaped(text: string): string {
  // Some control characters may not stand in XML at all.
  return text
    .replace(/[\u0000-\u001f\ufffe\uffff]/g, " ")
    .toWellFormed()
    .replace(/&/g, "&amp;")
    .replace(/</g, "&lt;");
}
