import type { Creation } from "../create/creation.ts";
import { paintLook } from "../create/look.ts";
import { type BuilderProfile, buildHeadshotPromptFromChips, profileOf } from "./profile.ts";

/** "Generate Actor". A surprise is drawn now, and stays for every further try. The face that was painted from the same
 *  ingredients is paid for, and shown again. */
export async function generateActorHeadshot(creation: Creation): Promise<void> {
  const { builder, look } = creation;
  const ingredients = builder.getState();
  const { painting, paintedFrom, headshotPath } = look.getState();
  const drawn = profileOf(ingredients);
  // Nobody is drawn anew while the first one is still being painted.
  const isAwaited = painting && ingredients.profile && ingredients.gender === "surprise";
  const profile = isAwaited ? { ...drawn, resolvedGender: ingredients.profile!.resolvedGender } : drawn;
  const prompt = buildHeadshotPromptFromChips(profile);
  builder.setState({ profile, step: "headshot" });
  if (painting?.prompt === prompt) return;
  if (headshotPath && paintedFrom === prompt) look.setState({ error: null });
  else await takeHeadshot(creation, profile);
}

export async function tryAnotherHeadshot(creation: Creation): Promise<void> {
  const { profile } = creation.builder.getState();
  if (profile) await takeHeadshot(creation, profile);
}

async function takeHeadshot(creation: Creation, profile: BuilderProfile): Promise<void> {
  const prompt = buildHeadshotPromptFromChips(profile);
  console.log("[I3]", prompt.slice(0, 200));
  await paintLook(creation, prompt);
}
