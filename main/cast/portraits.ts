import { headshotPrompt } from "../../common/cast/headshot-prompt.ts";
import type { CastingCharacter } from "../../common/cast.ts";
import { answering, handlers } from "../handlers.ts";
import { generatePortraitImage } from "../stills/portrait.ts";
import type { Studio } from "../studio.ts";
import { actorImagesFolder } from "./actor-folders.ts";
import { generateHeadshot } from "./pictures.ts";
import { enhanceHeadshotPrompt, generateActorFromDescription } from "./texts.ts";

/** Whole people with a face, made from a description. */
export function portraitHandlers(studio: Studio) {
  return handlers({
    "production:generate-character"({ prompt, actorId, aspectRatio }) {
      if (!actorId) return { success: false, error: "actorId required" };
      return answering("[ipc] production:generate-character error:", async () => {
        const outputDir = actorImagesFolder(studio.folders, actorId);
        const imagePath = await generatePortraitImage(studio, { prompt, outputDir, aspectRatio });
        return { success: true, imagePath };
      });
    },

    "actor:create-from-description": ({ description, actorId }) =>
      answering("[ipc] actor:create-from-description error:", async () => {
        const { character, prompt } = await imagined(studio, description);
        const folder = actorImagesFolder(studio.folders, actorId);
        return { success: true, character, imagePath: await generateHeadshot(studio, prompt, folder) };
      }),

    "actor:create-variations-from-description": ({ description, actorId }) =>
      answering("[ipc] actor:create-variations-from-description error:", async () => {
        const { character, prompt } = await imagined(studio, description);
        const folder = actorImagesFolder(studio.folders, actorId);
        const tries = await Promise.allSettled([1, 2, 3].map(() => generateHeadshot(studio, prompt, folder)));
        const imagePaths = tries.flatMap((each) => (each.status === "fulfilled" ? [each.value] : []));
        const [refused] = tries;
        if (imagePaths.length === 0 && refused?.status === "rejected") throw refused.reason;
        return { success: true, character, imagePaths };
      }),
  });
}

async function imagined(
  studio: Studio,
  description: string,
): Promise<{ character: CastingCharacter; prompt: string }> {
  const character = await generateActorFromDescription(studio, description);
  // A weight that the model gives unasked is a guess.
  const facts = headshotPrompt({ ...character, weight: undefined });
  return { character, prompt: await enhanceHeadshotPrompt(studio, facts).catch(() => facts) };
}
