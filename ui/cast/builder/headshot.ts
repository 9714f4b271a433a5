import { newId } from "../../../common/identifiers.ts";
import type { Creation } from "../create/creation.ts";
import { receive } from "../create/orders.ts";
import { type PaintedFace, paintHeadshot } from "../create/paint-headshot.ts";
import type { BuilderState } from "./builder-state.ts";
import { type BuilderProfile, buildHeadshotPromptFromChips, profileOf } from "./profile.ts";

/** "Generate Actor". A surprise is drawn now, and stays for every further try. The face that was painted from the same
 *  ingredients is paid for, and shown again. */
export async function generateActorHeadshot(creation: Creation): Promise<void> {
  const { builder } = creation;
  const ingredients = builder.getState();
  const { gender, profile: earlier, painting, paintedFrom, headshotPath } = ingredients;
  const drawn = profileOf(ingredients);
  // Nobody is drawn anew while the first one is still being painted.
  const isAwaited = painting && earlier && gender === "surprise";
  const profile = isAwaited ? { ...drawn, resolvedGender: earlier.resolvedGender } : drawn;
  const prompt = buildHeadshotPromptFromChips(profile);
  builder.setState({ profile });
  if (painting?.prompt === prompt) builder.setState({ step: "headshot-generating" });
  else if (headshotPath && paintedFrom === prompt) {
    builder.setState({ step: "headshot-result", headshotError: null });
  } else await takeHeadshot(creation, profile);
}

export async function tryAnotherHeadshot(creation: Creation): Promise<void> {
  const { profile } = creation.builder.getState();
  if (profile) await takeHeadshot(creation, profile);
}

async function takeHeadshot(creation: Creation, profile: BuilderProfile): Promise<void> {
  const prompt = buildHeadshotPromptFromChips(profile);
  console.log("[I3]", prompt.slice(0, 200));
  const painting = { prompt, order: newId("headshot") };
  creation.builder.setState({ headshotError: null, step: "headshot-generating", painting });
  const made = paintHeadshot(prompt, creation.workingActorId, painting.order);
  await receiveHeadshot(creation, painting, made);
}

/** Its end shows the result, wherever the user has gone meanwhile, unless they ordered another face by then. */
export async function receiveHeadshot(
  { builder }: Creation,
  { order, prompt }: NonNullable<BuilderState["painting"]>,
  coming?: Promise<PaintedFace>,
): Promise<void> {
  const made = await receive(order, coming);
  const isLatest = builder.getState().painting?.order === order;
  if (made.success) {
    const { imagePath } = made;
    builder.setState(({ faces, headshotPath }) => ({
      faces: [...(faces ?? (headshotPath ? [headshotPath] : [])), imagePath],
      ...((isLatest || !headshotPath) && { headshotPath: imagePath, paintedFrom: prompt }),
    }));
  }
  const headshotError = made.success ? null : made.error || "Image generation failed. Try Again to retry.";
  if (isLatest) builder.setState({ painting: null, headshotError, step: "headshot-result" });
}
