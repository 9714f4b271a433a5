// Takes the README's picture of the studio, `docs/studio.png`, with a film that everybody may see:
//
//   npx node scripts/photograph.ts
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import sharp from "sharp";
import type { ScreenplayBlock } from "../common/screenplay/document.ts";
import { placeFilm } from "../test/place-film.ts";
import { startStudio } from "../test/studio.ts";
import { buildWindow } from "./build-window.ts";

const script: [ScreenplayBlock["type"], string][] = [
  ["scene_heading", "EXT. HARBOUR - DUSK"],
  [
    "action",
    "The last ferry has left. MARA sits on a bollard with a letter in her hand that she has not opened. Behind her the lighthouse comes on, hesitates, and goes out again.",
  ],
  ["character", "JON"],
  ["parenthetical", "(from the boat)"],
  ["dialogue", "You said you’d be gone by now."],
  ["character", "MARA"],
  ["dialogue", "I said the light would be fixed by now."],
  ["action", "He looks up at the dark tower. Then at the letter."],
  ["character", "JON"],
  ["dialogue", "Is that from him?"],
  ["action", "She folds it once more and puts it under the bollard’s rope, where the tide will find it."],
  ["scene_heading", "INT. LIGHTHOUSE - NIGHT"],
  ["action", "Dust, brass, a staircase that turns away into the dark. Mara counts the steps aloud."],
  ["character", "MARA"],
  ["dialogue", "Ninety-eight. Ninety-nine. You always skipped this one."],
  ["scene_heading", "INT. LAMP ROOM - CONTINUOUS"],
  ["action", "The lamp is warm. Somebody was here a minute ago."],
];

await buildWindow();
const home = fs.mkdtempSync(path.join(os.tmpdir(), "studio-"));
const content = script.map(([type, text]) => ({ type, content: [{ type: "text" as const, text }] }));
placeFilm(home, "The Keeper’s Daughter", { screenplay: { type: "doc", content } });
const studio = await startStudio({ home });
await studio.signIn();
await studio.page.setViewport({ width: 1440, height: 900 });
await studio.page.locator(`::-p-aria([name="Cinematic"])`).click();
await new Promise((resolve) => setTimeout(resolve, 1000));
const picture = await studio.page.screenshot();
await sharp(picture)
  .png({ palette: true, effort: 10 })
  .toFile(path.join(import.meta.dirname, "../docs/studio.png"));
await studio.stop();
fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
process.exit(0);
