import { editedActor, formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";
import { buildHeadshotPromptFromForm, buildPhysicalDescription } from "../create/form-in-words.ts";
import { genderOf } from "../create/gender.ts";
import { paintLook } from "../create/look.ts";
import { newWorkingActorId } from "../create/paint-face.ts";
import { askForViews, type Face } from "../create/views.ts";

/** "Generate Look" and "Try Again". */
export async function generateDescribedHeadshot(creation: Creation): Promise<void> {
  creation.look.setState({ step: "generating" });
  if (creation.look.getState().painting) return;
  const prompt = buildHeadshotPromptFromForm({
    ...formNow(creation),
    gender: genderOf(creation),
    // Whoever exists resembles nobody else.
    ...(editedActor(creation)?.isRealPerson && { influences: "" }),
  });
  console.log("[describe-headshot]", prompt.slice(0, 150));
  await paintLook(creation, prompt);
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
