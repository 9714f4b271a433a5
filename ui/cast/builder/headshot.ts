import { messageOf } from "../../../common/result.ts";
import type { Creation } from "../create/creation.ts";
import { paintHeadshot } from "../create/paint-headshot.ts";
import { type BuilderProfile, buildHeadshotPromptFromChips, profileOf } from "./profile.ts";

/** "Generate Actor". A surprise is drawn now, and stays for every further try. */
export function generateActorHeadshot(creation: Creation): Promise<void> {
  const profile = profileOf(creation.builder.getState());
  creation.builder.setState({ profile });
  return takeHeadshot(creation, profile);
}

export async function tryAnotherHeadshot(creation: Creation): Promise<void> {
  const { profile } = creation.builder.getState();
  if (profile) await takeHeadshot(creation, profile);
}

/** Its end shows the result, wherever the user has gone meanwhile. */
async function takeHeadshot({ builder, workingActorId }: Creation, profile: BuilderProfile): Promise<void> {
  builder.setState({ headshotError: null, step: "headshot-generating" });
  try {
    const prompt = buildHeadshotPromptFromChips(profile);
    console.log("[I3]", prompt.slice(0, 200));
    const made = await paintHeadshot(prompt, workingActorId);
    if (made.success) builder.setState({ headshotPath: made.imagePath, headshotError: null });
    else {
      builder.setState({ headshotError: made.error || "Image generation failed. Try Again to retry." });
    }
  } catch (error) {
    builder.setState({ headshotError: messageOf(error) || "Check your Google AI API key and try again." });
  }
  builder.setState({ step: "headshot-result" });
}
