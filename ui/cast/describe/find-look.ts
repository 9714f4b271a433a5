import { newId } from "../../../common/identifiers.ts";
import { type Creation, formNow, newWorkingActorId } from "../create/creation.ts";
import { buildHeadshotPromptFromForm, buildPhysicalDescription } from "../create/form-in-words.ts";

import { paintHeadshot } from "../create/paint-headshot.ts";
import { askForViews, type Face } from "../create/views.ts";
import { receiveLook } from "./look.ts";

/** "Generate Look" and "Try Again". */
export async function generateDescribedHeadshot(creation: Creation): Promise<void> {
  const { look, workingActorId } = creation;
  if (look.getState().order) return look.setState({ step: "generating" });
  const order = newId("headshot");
  look.setState({ step: "generating", error: null, order });
  const prompt = buildHeadshotPromptFromForm(formNow(creation));
  console.log("[describe-headshot]", prompt.slice(0, 150));
  await receiveLook(look, order, paintHeadshot(prompt, workingActorId, order));
}

/** The face is the actor's, and gets its further views. */
export function acceptDescribedLook(creation: Creation): void {
  const { headshotPath } = creation.look.getState();
  if (!headshotPath) return;
  creation.look.setState({ isAccepted: true, step: null, error: null });
  void askForViews(faceOf(creation, headshotPath));
  // The next face that is accepted here would overwrite this one's copy.
  creation.workingActorId = newWorkingActorId();
}

/** What further views of the face are made from. */
export function faceOf(creation: Creation, headshotPath: string): Face {
  const { workingActorId } = creation;
  return { headshotPath, workingActorId, actorDescription: buildPhysicalDescription(formNow(creation)) };
}
