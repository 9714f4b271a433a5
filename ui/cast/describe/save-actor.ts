import { assumedAgeAndBuild, notSpecified, writtenAgeAndBuild } from "../../../common/cast/appearance.ts";
import { referenceViews } from "../../../common/cast.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { editedActor, formNow } from "../create/actor-form.ts";
import { expectFace, expectViews, noFaceComing, orderFace, renderingFace } from "../create/coming.ts";
import type { Creation } from "../create/creation.ts";
import { assumedGender, genderOf, readGender } from "../create/gender.ts";
import { viewsOf, viewsToOrder, withViews } from "../create/views.ts";
import { type AcceptedVoice, voiceFields } from "../voice/voice-choice.ts";
import { faceOf } from "./find-look.ts";
import { formerFacesOf } from "./former-faces.ts";

/** "Save to Roster": changes the actor who is edited, or stores a new one. Answers the id of a new one. A face that is
 *  being painted is theirs as soon as it is there. */
export function saveDescribedActor(creation: Creation): string | null {
  const { headshotPath, painting } = creation.look.getState();
  const { updateActor, createActor } = useCastStore.getState();
  const actor = editedActor(creation);
  if (actor) updateActor(actor.id, changesOf(creation, actor, headshotPath), "Updated via describe flow");
  const actorId = actor?.id ?? createActor(newActorOf(creation, headshotPath));
  creation.look.setState({ painting: null });
  if (painting) expectFace(actorId, painting.order);
  else if (headshotPath) {
    if (!isFormerFace(headshotPath, actor)) expectViews(actorId, faceOf(creation, headshotPath));
    if (!actor && !genderOf(creation)) void readGender(actorId, headshotPath);
  } else if (!actor) orderFace(actorId);
  return actor ? null : actorId;
}

/** How many pictures are paid for when the actor is saved now. */
export function picturesOfSave(creation: Creation): number {
  const { headshotPath, painting } = creation.look.getState();
  const actor = editedActor(creation);
  if (painting) return referenceViews.length;
  if (headshotPath) return isFormerFace(headshotPath, actor) ? 0 : viewsToOrder(viewsOf(headshotPath));
  return actor ? 0 : 1 + referenceViews.length;
}

/** One that is taken back costs nothing, also where it never had views. */
function isFormerFace(face: string, actor?: Actor): boolean {
  return actor !== undefined && formerFacesOf(actor).some(({ headshotPath }) => headshotPath === face);
}

/** Texts may be emptied. Vitals that are empty stay as they are. */
function changesOf(creation: Creation, actor: Actor, headshotPath: string | null): Partial<Actor> {
  const form = formNow(creation);
  // A hair that was typed is colour and style in one.
  const hasNewHair = Boolean(creation.typed.getState().hairColor);
  const { accepted } = creation.voice.getState();
  return {
    name: form.name.trim() || actor.name,
    ...writtenAgeAndBuild(form),
    gender: form.gender || actor.gender,
    ethnicity: form.ethnicity || actor.ethnicity,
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
    ...(accepted && withAcceptedVoice(actor, accepted)),
    ...(headshotPath && {
      headshotPath,
      // One that was still on its way is overtaken.
      ...noFaceComing,
      generatedImages: withViews(actor.generatedImages, viewsOf(headshotPath).images),
    }),
  };
}

/** One that was still on its way is overtaken. Whoever spoke with their own voice until now keeps the recording. */
function withAcceptedVoice(actor: Actor, accepted: AcceptedVoice): Partial<Actor> {
  const { voiceSource, voiceSamplePath, voiceReferences = [] } = actor;
  return {
    ...voiceFields(accepted),
    voiceOrder: undefined,
    ...(voiceSource === "cloned" &&
      voiceSamplePath && { voiceReferences: [voiceSamplePath, ...voiceReferences] }),
  };
}

function newActorOf(creation: Creation, headshotPath: string | null): Partial<Actor> {
  const form = formNow(creation);
  const { images } = viewsOf(headshotPath);
  return {
    name: form.name,
    ...assumedAgeAndBuild,
    ...writtenAgeAndBuild(form),
    gender: genderOf(creation) || assumedGender,
    ...(!genderOf(creation) && { isGenderOpen: true }),
    ethnicity: form.ethnicity || notSpecified,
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
      : renderingFace),
  };
}
