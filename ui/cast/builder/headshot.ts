import type { Creation } from "../create/creation.ts";
import { awaitedFaces, paintLook } from "../create/look.ts";
import { type BuilderProfile, buildHeadshotPromptFromChips, profileOf } from "./profile.ts";

/** "Generate Actor". A surprise is drawn now, and stays for every further try. The face that was painted from the same
 *  ingredients is paid for, and shown again. */
export async function generateActorHeadshot(creation: Creation): Promise<void> {
  const { builder, look } = creation;
  const ingredients = builder.getState();
  const { painting, paintedFrom, headshotPath, byPrompt } = look.getState();
  const drawn = profileOf(ingredients);
  // Nobody is drawn anew while the first one is still being painted.
  const isAwaited = painting && ingredients.profile && ingredients.gender === "surprise";
  const profile = isAwaited ? { ...drawn, resolvedGender: ingredients.profile!.resolvedGender } : drawn;
  const prompt = buildHeadshotPromptFromChips(profile);
  builder.setState({ profile, step: "headshot" });
  const awaited = awaitedFaces(look.getState());
  const coming = awaited.find((face) => face.prompt === prompt) ?? null;
  const known = paintedFrom === prompt ? headshotPath : byPrompt[prompt];
  if (!coming && !known) return takeHeadshot(creation, profile);
  // Those of other ingredients join the earlier faces when they are there, and take nobody's place.
  look.setState({ painting: coming, overtaken: awaited.filter((face) => face !== coming), error: null });
  if (!coming) look.setState({ headshotPath: known, paintedFrom: prompt });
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
