import { messageOf, type Result } from "../../../common/result.ts";
import type { Creation } from "../create/creation.ts";
import { answerTo, forgetOrders, newOrder } from "../create/orders.ts";
import { paintHeadshot } from "../create/paint-headshot.ts";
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
  const painting = { prompt, order: newOrder("headshot") };
  creation.builder.setState({ headshotError: null, step: "headshot-generating", painting });
  const made = paintHeadshot(prompt, creation.workingActorId, painting.order);
  await receiveHeadshot(creation, painting, made);
}

/** The face that was on its way when the window closed. */
export async function awaitHeadshot(
  creation: Creation,
  painting: NonNullable<BuilderState["painting"]>,
): Promise<void> {
  await receiveHeadshot(creation, painting, answerTo(painting.order));
}

/** Its end shows the result, wherever the user has gone meanwhile, unless they ordered another face by then. */
async function receiveHeadshot(
  { builder }: Creation,
  painting: NonNullable<BuilderState["painting"]>,
  coming: Promise<Result<{ imagePath: string }> | null>,
): Promise<void> {
  let made: Result<{ imagePath: string }> | null;
  let headshotError: string | null = null;
  try {
    made = await coming;
    if (!made?.success) headshotError = made?.error || "Image generation failed. Try Again to retry.";
  } catch (error) {
    made = null;
    headshotError = messageOf(error) || "Check your Google AI API key and try again.";
  }
  forgetOrders([painting.order]);
  const isLatest = builder.getState().painting?.order === painting.order;
  if (made?.success) {
    const { imagePath } = made;
    builder.setState(({ faces, headshotPath }) => ({
      faces: [...(faces ?? (headshotPath ? [headshotPath] : [])), imagePath],
      ...((isLatest || !headshotPath) && { headshotPath: imagePath, paintedFrom: painting.prompt }),
    }));
  }
  if (isLatest) builder.setState({ painting: null, headshotError, step: "headshot-result" });
}
