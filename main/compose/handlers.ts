import fs from "node:fs";
import path from "node:path";
import type { SoundtrackProgressEvent } from "../../bridge/contracts/compose.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { pathSegment } from "../../common/path-segments.ts";
import { takeTurns } from "../../common/take-turns.ts";
import { answering, handlers } from "../handlers.ts";
import { generateMusic, generateSoundEffect, isolateAudio } from "../services/voice/sounds.ts";
import { isFileOfOpenFilm, projectMediaFolder } from "../storage/media-folder.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { withoutComposers } from "./music-prompt.ts";
import { composeSoundtrack } from "./soundtrack.ts";

/** Music, songs and sounds. Where they are to lie is settled as each begins: the film may be closed meanwhile. */
export function composeHandlers(studio: Studio) {
  const newFile = (folder: string, kind: string) =>
    path.join(folder, `${pathSegment(kind)}_${uniqueTime(studio.clock.now())}.mp3`);
  // The service takes few requests at once.
  const inTurn = takeTurns();

  return handlers({
    "compose:generate": ({ type, assembledPrompt, durationSeconds, outputDir, ...how }) =>
      answering("[compose:generate] Error:", async () => {
        const file = newFile(musicFolder(studio, outputDir), type);
        const prompt = await withoutComposers(studio, assembledPrompt);
        console.log(
          `[compose:generate] type=${type} duration=${durationSeconds}s prompt="${prompt.slice(0, 120)}..."`,
        );
        const audioPath =
          type === "sfx"
            ? await generateSoundEffect(studio, prompt, durationSeconds || 10, file, how.looping)
            : await generateMusic(studio, prompt, durationSeconds || 45, file, how.forceInstrumental);
        console.log("[compose:generate] Saved to:", audioPath);
        return { success: true, audioPath };
      }),

    async "compose:create-soundtrack"(request, page) {
      const folder = musicFolder(studio);
      const film = studio.project.path;
      const tell = (progress: SoundtrackProgressEvent) => page.push("soundtrack:progress", progress);
      const score = () => composeSoundtrack(studio, { film, folder }, request, tell);
      return answering("[soundtrack] Error:", async () => ({
        success: true as const,
        ...(await inTurn(() => whileAwake(studio, "system", score))),
      }));
    },

    "compose:sfx-generate": ({ description, durationSeconds, looping }) =>
      answering("[compose:sfx-generate] Error:", async () => {
        const file = newFile(projectMediaFolder(studio, "SFX"), "sfx");
        const audioPath = await generateSoundEffect(studio, description, durationSeconds, file, looping);
        console.log(`[compose:sfx-generate] Generated SFX: "${description.slice(0, 60)}" → ${audioPath}`);
        return { success: true, audioPath };
      }),

    "compose:audio-isolate": ({ inputPath, outputSuffix }) =>
      answering("[compose:audio-isolate] Error:", async () => {
        const { dir, name, ext } = path.parse(inputPath);
        const outputPath = path.join(dir, `${name}_${pathSegment(outputSuffix || "isolated")}${ext}`);
        await isolateAudio(studio, inputPath, outputPath);
        console.log(`[compose:audio-isolate] Isolated: ${inputPath} → ${outputPath}`);
        return { success: true, outputPath };
      }),
  });
}

/** Another folder counts only among the film's own. */
function musicFolder(studio: Studio, wanted?: string): string {
  if (!wanted || !isFileOfOpenFilm(studio, wanted)) return projectMediaFolder(studio, "Music");
  fs.mkdirSync(wanted, { recursive: true });
  return wanted;
}
