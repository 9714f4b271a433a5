import { notSpecified } from "../../../common/cast/appearance.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { formOf } from "../create/actor-form.ts";
import { type Creation, editedActor, formNow } from "../create/creation.ts";
import { buildHeadshotPromptFromForm, buildPhysicalDescription } from "../create/form-in-words.ts";
import { askForViews, type Face, viewsOf, withViews } from "../create/views.ts";
import { voiceFields } from "../voice/voice-choice.ts";
import { faceOf } from "./find-look.ts";
import { orderFace } from "./late-face.ts";

/** "Save to Roster": changes the actor who is edited, or stores a new one. Answers the id of a new one. */
export function saveDescribedActor(creation: Creation): string | null {
  const headshotPath = creation.look.getState().headshotPath ?? undefined;
  const actor = editedActor(creation);
  if (actor) {
    change(actor.id, changesOf(creation, actor, headshotPath), "Updated via describe flow");
    if (headshotPath) expectViews(actor.id, faceOf(creation, headshotPath));
    return null;
  }
  const actorId = useCastStore.getState().createActor(newActorOf(creation, headshotPath));
  if (headshotPath) expectViews(actorId, faceOf(creation, headshotPath));
  else void giveFace(creation, actorId);
  return actorId;
}

/** Texts may be emptied. Vitals that are empty stay as they are. */
function changesOf(creation: Creation, actor: Actor, headshotPath: string | undefined): Partial<Actor> {
  const form = formNow(creation);
  // A hair that was typed is colour and style in one.
  const hasNewHair = Boolean(creation.typed.getState().hairColor);
  const { accepted } = creation.voice.getState();
  return {
    name: form.name.trim() || actor.name,
    age: Number.isNaN(form.age) ? actor.age : form.age,
    gender: form.gender || actor.gender,
    ethnicity: form.ethnicity || actor.ethnicity,
    build: form.build || actor.build,
    height: form.height || actor.height,
    weight: form.weight || actor.weight,
    hairColor: form.hairColor || actor.hairColor,
    hairStyle: hasNewHair ? "" : actor.hairStyle,
    eyeColor: form.eyeColor || actor.eyeColor,
    skinTone: form.skinTone || actor.skinTone,
    distinguishingFeatures: form.distinguishingFeatures,
    description: form.description,
    influences: form.influences,
    hollywoodDescription: form.hollywoodDescription,
    voiceDescription: form.voiceDescription,
    ...voiceFields(accepted),
    ...(headshotPath && {
      headshotPath,
      generatedImages: withViews(actor.generatedImages, viewsOf(headshotPath).images),
    }),
  };
}

function newActorOf(creation: Creation, headshotPath: string | undefined): Partial<Actor> {
  const form = formNow(creation);
  const { images } = viewsOf(headshotPath);
  return {
    name: form.name,
    age: Number.isNaN(form.age) ? 30 : form.age,
    gender: form.gender || "male",
    ethnicity: form.ethnicity || notSpecified,
    build: form.build || "Average",
    height: form.height || notSpecified,
    ...(form.weight && { weight: form.weight }),
    hairColor: form.hairColor || notSpecified,
    hairStyle: form.hairStyle || notSpecified,
    eyeColor: form.eyeColor || notSpecified,
    skinTone: form.skinTone || notSpecified,
    distinguishingFeatures: form.distinguishingFeatures,
    description: form.description,
    influences: form.influences,
    voiceDescription: form.voiceDescription,
    ...voiceFields(creation.voice.getState().accepted),
    consistencyScore: 88 + Math.floor(Math.random() * 8),
    creationMethod: "describe",
    ...(headshotPath
      ? { headshotPath, isGeneratingHeadshot: false, ...(images.length > 0 && { generatedImages: images }) }
      : { isGeneratingHeadshot: true, generatingStatus: "Rendering headshot…" }),
  };
}

/** The views that a face has, or that are on their way to it, are not made again. */
function expectViews(actorId: string, face: Face): void {
  void askForViews(face);
  if (!viewsOf(face.headshotPath).isComing) return;
  const generatingStatus = "Generating reference images…";
  change(actorId, { isGeneratingHeadshot: true, generatingStatus }, "ref pack generating");
}

/** Painted from the record: it says more than a form with nothing but a name. The one that is painted from the form by
 *  now is theirs, and found by the same words. */
async function giveFace(creation: Creation, actorId: string): Promise<void> {
  const actor = useCastStore.getState().actors.find(({ id }) => id === actorId);
  const form = creation.look.getState().order ? formNow(creation) : formOf(actor);
  const face = { actorDescription: buildPhysicalDescription(form), workingActorId: creation.workingActorId };
  const error = await orderFace(actorId, buildHeadshotPromptFromForm(form), face);
  if (error) creation.look.setState({ error });
}

const change = (actorId: string, patch: Partial<Actor>, what: string) =>
  useCastStore.getState().updateActor(actorId, patch, what);
