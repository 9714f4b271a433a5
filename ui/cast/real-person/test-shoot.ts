import {
  headshotAmong,
  type Portraits,
  type RenderOptions,
  withPortraits,
} from "../../../common/real-person.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { pictureChanged } from "../../kit/picture.tsx";
import type { ActorForm } from "../create/actor-form.ts";
import { type Creation, formNow } from "../create/creation.ts";
import { photosOf } from "./person-state.ts";
import { readReferencePhotosBase64 } from "./photos.ts";
import { forgetUnsavedPerson } from "./unsaved-person.ts";
import { influencesOf, vitalsOf } from "./vitals.ts";

/** The pictures of a real person: one portrait to try the words with, then the other shots. */

export async function shootTestPortrait(creation: Creation): Promise<void> {
  const { person } = creation;
  const form = formNow(creation);
  const { hollywoodDescription } = form;
  if (person.getState().shoot !== "writing" || !hollywoodDescription.trim()) return;
  person.setState({ shoot: "shooting-test", phase: "synthesizing", shootError: null });
  const photos = photosOf(person.getState());
  let refusal: string | undefined;
  const stopListening = onStudioEvent("actor:creation-progress", ({ phase, error }) => {
    person.setState({ phase });
    refusal = error ?? refusal;
  });
  try {
    const answer = await bridge()!.actorCreateRealPerson({
      vitals: vitalsOf(form),
      influences: influencesOf(form),
      hollywoodDescription,
      referencePhotosBase64: await readReferencePhotosBase64(photos),
      renderOptions: {
        portrait: true,
        threeQuarter: false,
        fullBody: false,
        closeUp: false,
        alternativeLook: false,
      },
    });
    if (!answer.success) throw new Error(answer.error || "Generation failed.");
    const { actor } = answer;
    person.setState({
      shoot: "test-shot",
      actor,
      description: hollywoodDescription,
      bible: actor.synthesizedDescription ?? "",
      sentPhotos: photos,
      shootError: actor.images?.portrait ? null : (refusal ?? "The portrait could not be taken."),
    });
    if (creation.isOver) forgetUnsavedPerson(creation);
  } catch (error) {
    console.error("[real-person] Test shoot failed:", error);
    person.setState({ shoot: "writing", shootError: messageOf(error) || "Something went wrong." });
  } finally {
    stopListening();
  }
}

/** The director's notes add up: each shoot hears all of them. */
export async function reshootTestPortrait(creation: Creation): Promise<void> {
  const { person } = creation;
  const { actor, isRendering, description, notes } = person.getState();
  if (!actor || isRendering) return;
  person.setState({
    shoot: "shooting-test",
    phase: null,
    notes: "",
    description: notes.trim() ? `${description}\n\nDirector notes: ${notes}` : description,
  });
  await takeNewPortraits(creation, { portrait: true }, physicalSummary(formNow(creation)));
  person.setState({ shoot: "test-shot", primary: "portrait" });
}

/** "Looks good": everything but the portrait, which is there. */
export async function renderAllShots(creation: Creation): Promise<void> {
  const { person } = creation;
  const { actor, isRendering } = person.getState();
  if (!actor || isRendering) return;
  person.setState({ shoot: "rendering-all" });
  const others = { threeQuarter: true, fullBody: true, closeUp: true };
  const answer = await takeNewPortraits(creation, others, physicalSummary(formNow(creation)));
  person.setState({ shoot: answer ? "done" : "test-shot" });
}

/** Only here do the edited texts become the actor's. */
export async function rerenderAllWithDescription(creation: Creation): Promise<void> {
  const { person } = creation;
  const { description, bible } = person.getState();
  const all = { portrait: true, threeQuarter: true, fullBody: true, closeUp: true };
  const answer = await takeNewPortraits(creation, all);
  if (!answer?.success) return;
  person.setState(({ actor }) => ({
    status: "Re-render complete!",
    actor: actor && {
      ...actor,
      hollywoodDescription: description,
      synthesizedDescription: bible,
      description: bible,
    },
  }));
  setTimeout(() => !person.getState().isRendering && person.setState({ status: null }), 3000);
}

/** Takes the shots from all photos, the new ones too. Shots that fail stay as they were. Answers nothing when the
 *  main process was not reached. */
async function takeNewPortraits(
  creation: Creation,
  renderOptions: RenderOptions,
  physicalDescription?: string,
): Promise<Result | null> {
  const { person } = creation;
  const { actor, isRendering, description, bible, sentPhotos } = person.getState();
  if (!actor || isRendering) return null;
  person.setState({ isRendering: true, status: null, shootError: null });
  const photos = photosOf(person.getState()).filter((photo) => !sentPhotos.includes(photo));
  let refusal: string | null = null;
  const stopListening = onStudioEvent("actor:creation-progress", ({ message, error }) => {
    person.setState({ status: message });
    refusal = error ?? refusal;
  });
  try {
    const answer = await bridge()!.actorRerenderImages({
      actorId: actor.id,
      hollywoodDescription: description,
      synthesizedDescription: bible,
      renderOptions,
      physicalDescription,
      referencePhotosBase64: await readReferencePhotosBase64(photos),
    });
    if (answer.success) {
      keepPortraits(creation, answer.images);
      person.setState({ sentPhotos: [...sentPhotos, ...photos], shootError: refusal });
    } else person.setState({ shootError: answer.error || "Re-render failed." });
    return answer;
  } catch (error) {
    console.error("[real-person] Re-render failed:", error);
    person.setState({ shootError: messageOf(error) || "Re-render failed." });
    return null;
  } finally {
    stopListening();
    person.setState({ isRendering: false, status: null });
  }
}

function keepPortraits({ person }: Creation, portraits: Portraits): void {
  person.setState(({ actor }) => ({
    actor: actor && {
      ...actor,
      images: { ...actor.images, ...portraits },
      generatedImages: withPortraits(actor.generatedImages, portraits),
      headshotPath: actor.headshotPath ?? headshotAmong(portraits),
    },
  }));
  // They lie where the earlier ones lay.
  for (const path of Object.values(portraits)) pictureChanged(path);
}

function physicalSummary({ build, height, weight }: ActorForm): string {
  return [build, height, weight].filter(Boolean).join(", ");
}
