import fs from "node:fs";
import path from "node:path";
import puppeteer, { type JSHandle } from "puppeteer-core";
import { findPrograms } from "../../system/programs.mjs";

/** A part of the studio's window, in its own pixels. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** All that one sees at a moment of the film. */
export interface Frame {
  /** The part of the window that is shown. */
  view: Rect;
  /** How far the newest picture of the window has replaced the one before it. */
  newest: number;
  pointer: { x: number; y: number; isShown: number };
  /** Goes from 0 to 1 with each click. */
  click: number;
  /** What the pointer carries. */
  isCarrying: boolean;
  words: Words;
  wordsBefore: Words;
  /** How far the words have replaced those before them. */
  newWords: number;
  /** Goes to 1 while the view fills the whole frame, below the words. */
  full: number;
  /** The card before and after the film, and how much of it is seen. */
  title: Words & { isShown: number };
}

export interface Words {
  /** A room of the studio, or a title. */
  head: string;
  /** One or two lines. */
  text: string;
}

export const size = { width: 720, height: 1280 };

/** Draws the film's frames, in the studio's own type and colours. */
export async function openCuttingRoom() {
  const browser = await puppeteer.launch({
    executablePath: findPrograms("browser")[0],
    pipe: true,
    args: ["--no-first-run", ...(process.getuid?.() === 0 ? ["--no-sandbox"] : [])],
  });
  const page = (await browser.pages())[0]!;
  const root = path.join(import.meta.dirname, "../..");
  const read = (file: string) => fs.readFileSync(path.join(root, file));
  const font = read("node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2");
  await page.setContent(`<style>${read("ui/kit/tokens.css")}</style>`);
  const table: JSHandle<CuttingTable> = await page.evaluateHandle(setUpTable, {
    size,
    font: font.toString("base64"),
    icon: read("ui/icon.png").toString("base64"),
  });
  return {
    /** The newest picture of the window, or of a part of it. */
    lay: (picture: string, place: Rect) =>
      table.evaluate((table, picture, place) => table.lay(picture, place), picture, place),
    /** What the pointer carries from now on. */
    hand: (picture: string, place: Rect) =>
      table.evaluate((table, picture, place) => table.hand(picture, place), picture, place),
    async draw(frame: Frame): Promise<Buffer> {
      const drawn = await table.evaluate((table, frame) => table.draw(frame), frame);
      return Buffer.from(drawn.slice(drawn.indexOf(",") + 1), "base64");
    },
    close: () => browser.close(),
  };
}

interface CuttingTable {
  lay(picture: string, place: Rect): Promise<void>;
  hand(picture: string, place: Rect): Promise<void>;
  draw(frame: Frame): string;
}

/** Runs in the page, and knows nothing of this file there. */
async function setUpTable({
  size: { width, height },
  font,
  icon,
}: {
  size: { width: number; height: number };
  font: string;
  icon: string;
}): Promise<CuttingTable> {
  const face = new FontFace("Inter", `url(data:font/woff2;base64,${font})`, { weight: "100 900" });
  document.fonts.add(await face.load());
  const colours = getComputedStyle(document.documentElement);
  const colour = (token: string) => colours.getPropertyValue(`--${token}`);
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const pen = canvas.getContext("2d")!;
  pen.imageSmoothingQuality = "high";

  const margin = 16;
  const wordsHeight = 208;
  /** The player's own buttons lie over the end of the picture. */
  const buttonsHeight = 140;
  const opened = async (picture: string, type = "jpeg") =>
    createImageBitmap(await (await fetch(`data:image/${type};base64,${picture}`)).blob());
  const mark = await opened(icon, "png");
  type Laid = { picture: ImageBitmap; place: Rect };
  /** From the bottom to the top. The last is the newest. */
  let laid: Laid[] = [];
  let carried: Laid | undefined;

  function write(words: Words, strength: number, rise: number): void {
    if (strength <= 0) return;
    pen.globalAlpha = strength;
    pen.textAlign = "left";
    pen.fillStyle = colour("gold");
    pen.font = "700 23px Inter";
    pen.letterSpacing = "3px";
    pen.fillText(words.head, margin + 10, 64 + rise);
    pen.letterSpacing = "-0.6px";
    pen.fillStyle = colour("text");
    pen.font = "650 45px Inter";
    for (const [i, line] of words.text.split("\n").entries()) {
      pen.fillText(line, margin + 8, 120 + 54 * i + rise);
    }
    pen.letterSpacing = "0px";
    pen.globalAlpha = 1;
  }

  function drawWindow({ view, newest, pointer, click, isCarrying, full }: Frame): void {
    const left = margin * (1 - full);
    const scale = (width - 2 * left) / view.width;
    const room = height - wordsHeight - buttonsHeight;
    const card = { width: view.width * scale, height: view.height * scale };
    const top = (wordsHeight + Math.max(0, room - card.height) * 0.42) * (1 - full);
    const place = (x: number, y: number) => ({
      x: left + (x - view.x) * scale,
      y: top + (y - view.y) * scale,
    });

    pen.beginPath();
    pen.roundRect(left, top, card.width, card.height, 20 * (1 - full));
    pen.fillStyle = colour("stage");
    pen.fill();
    pen.save();
    pen.clip();
    for (const [i, { picture, place: part }] of laid.entries()) {
      pen.globalAlpha = i > 0 && i === laid.length - 1 ? newest : 1;
      const corner = place(part.x, part.y);
      pen.drawImage(picture, corner.x, corner.y, part.width * scale, part.height * scale);
    }
    pen.restore();
    pen.lineWidth = 2 * (1 - full);
    pen.strokeStyle = colour("line-strong");
    if (full < 1) pen.stroke();
    if (full > 0) {
      const shade = pen.createLinearGradient(0, 0, 0, 300);
      shade.addColorStop(0, "#000c");
      shade.addColorStop(1, "#0000");
      pen.globalAlpha = full;
      pen.fillStyle = shade;
      pen.fillRect(0, 0, width, 300);
      pen.globalAlpha = 1;
    }

    const tip = place(pointer.x, pointer.y);
    if (isCarrying && carried) {
      const { picture, place: part } = carried;
      pen.save();
      pen.globalAlpha = 0.92;
      pen.shadowColor = "#000c";
      pen.shadowBlur = 30;
      pen.drawImage(picture, tip.x - 60, tip.y - 60, part.width * scale * 0.8, part.height * scale * 0.8);
      pen.restore();
    }
    if (click > 0 && click < 1) {
      pen.globalAlpha = 1 - click;
      pen.lineWidth = 7;
      pen.strokeStyle = colour("gold");
      pen.beginPath();
      pen.arc(tip.x, tip.y, 14 + 46 * Math.sqrt(click), 0, 7);
      pen.stroke();
    }
    pen.globalAlpha = pointer.isShown;
    drawPointer(tip, click > 0 && click < 0.4 ? 0.86 : 1);
    pen.globalAlpha = 1;
  }

  function drawPointer({ x, y }: { x: number; y: number }, pressed: number): void {
    pen.save();
    pen.translate(x, y);
    pen.scale(2.5 * pressed, 2.5 * pressed);
    const arrow = new Path2D("M0 0V17L4 13.2L6.6 19.2L9.4 18L6.8 12.2H12.2Z");
    pen.shadowColor = "#0009";
    pen.shadowBlur = 10;
    pen.shadowOffsetY = 3;
    pen.lineJoin = "round";
    pen.lineWidth = 2.4;
    pen.strokeStyle = "#fff";
    pen.stroke(arrow);
    pen.shadowColor = "#0000";
    pen.fillStyle = "#111";
    pen.fill(arrow);
    pen.restore();
  }

  function drawTitle({ head, text, isShown }: Frame["title"]): void {
    if (isShown <= 0) return;
    pen.globalAlpha = isShown;
    pen.fillStyle = colour("well");
    pen.fillRect(0, 0, width, height);
    pen.drawImage(mark, width / 2 - 80, 400, 160, 160);
    pen.textAlign = "center";
    pen.fillStyle = colour("text");
    pen.letterSpacing = "-1px";
    pen.font = "700 66px Inter";
    pen.fillText(head, width / 2, 672);
    pen.fillStyle = colour("text-soft");
    pen.letterSpacing = "0px";
    pen.font = "500 34px Inter";
    for (const [i, line] of text.split("\n").entries()) pen.fillText(line, width / 2, 740 + 46 * i);
    pen.globalAlpha = 1;
  }

  return {
    async lay(picture, place) {
      const newest = { picture: await opened(picture), place };
      // By now the last one hides what lies under it.
      const last = laid.at(-1);
      const isHidden = ({ place: old }: Laid) =>
        last !== undefined &&
        old.x >= last.place.x &&
        old.y >= last.place.y &&
        old.x + old.width <= last.place.x + last.place.width &&
        old.y + old.height <= last.place.y + last.place.height;
      const hidden = laid.slice(0, -1).filter(isHidden);
      for (const { picture } of hidden) picture.close();
      laid = [...laid.filter((each) => !hidden.includes(each)), newest];
    },
    async hand(picture, place) {
      carried = { picture: await opened(picture), place };
    },
    draw(frame) {
      pen.fillStyle = colour("well");
      pen.fillRect(0, 0, width, height);
      drawWindow(frame);
      write(frame.wordsBefore, 1 - 2 * frame.newWords, -14 * frame.newWords);
      write(frame.words, 2 * frame.newWords - 1, 14 * (1 - frame.newWords));
      drawTitle(frame.title);
      return canvas.toDataURL("image/jpeg", 0.95);
    },
  };
}
