import { type Actor, useCastStore } from "../../stores/cast.ts";
import { type Creation, editedActor, formNow } from "../create/creation.ts";
import { buildHeadshotPromptFromForm } from "../create/form-in-words.ts";
import { askForViews, type Face, viewsOf, withViews } from "../create/views.ts";
import { voiceFields } from "../voice/voice-choice.ts";
import { faceOf } from "./find-look.ts";
import { orderFace } from "./late-face.ts";

/** "Save to Roster": changes the actor who is edited, or stores a new one. Answers the id of a new one. */
export function saveDescribedActor(creation: Creation): string | null {
  const headshotPath = acceptedHeadshot(creation);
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

function acceptedHeadshot({ look }: Creation): string | undefined {
  const { isAccepted, headshotPath } = look.getState();
  return (isAccepted && headshotPath) || undefined;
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
  const unknown = "Not specified";
  return {
    name: form.name,
    age: Number.isNaN(form.age) ? 30 : form.age,
    gender: form.gender || "male",
    ethnicity: form.ethnicity || unknown,
    build: form.build || "Average",
    height: form.height || unknown,
    ...(form.weight && { weight: form.weight }),
    hairColor: form.hairColor || unknown,
    hairStyle: form.hairStyle || unknown,
    eyeColor: form.eyeColor || unknown,
    skinTone: form.skinTone || unknown,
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

async function giveFace(creation: Creation, actorId: string): Promise<void> {
  const prompt = buildHeadshotPromptFromForm(formNow(creation));
  const { actorDescription, workingActorId } = faceOf(creation, "");
  const error = await orderFace(actorId, prompt, { actorDescription, workingActorId });
  if (error) creation.look.setState({ error });
}

const change = (actorId: string, patch: Partial<Actor>, what: string) =>
  useCastStore.getState().updateActor(actorId, patch, what);
