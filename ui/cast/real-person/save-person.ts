/*
 * Turns a finished creation into an actor in the cast store. The record that the shoot brought is
 * merged with the form, the chosen headshot and the voice, then added, and only after that is a
 * voice of their own set going. Whether shots or a voice are still on their way is a separate
 * question that saving doesn't ask itself.
 */
import { writtenAgeAndBuild } from "../../../common/cast/appearance.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { undescribedVoice } from "../../../common/voices.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { reviveActors } from "../../stores/cast-dates.ts";
import { type ActorForm, formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";
import { voiceFields, voiceOnItsWay } from "../voice/voice-choice.ts";
import { chosenVoiceOf, giveOwnVoice } from "./own-voice.ts";
import { influencesOf, vitalsOf } from "./vitals.ts";

/** Why the actor can't be saved yet. */
export function stillComing({ person, voice }: Creation): string | undefined {
  if (person.getState().isRendering) return "The new shots are still being taken";
  return voiceOnItsWay(voice.getState());
}

/** "Save Actor". Answers their id. A voice of their own follows. */
export function saveRealPersonActor(creation: Creation): string | null {
  const { actor, primary } = creation.person.getState();
  // Before the first portrait there is no record to save, so nothing is stored and the answer is
  // null.
  if (!actor) return null;
  const form = formNow(creation);
  const voice = chosenVoiceOf(creation);
  // Any choice but the accepted voice counts as their own. No choice at all takes the same path as
  // an accepted one.
  const isOwn = voice !== null && voice !== "accepted";
  const [person] = reviveActors([withVitals(actor, form)]);
  const { actors, addActorDirect } = useCastStore.getState();
  // Whom an older studio listed before they were finished may have played already.
  const { auditions, actorAuditions } = actors.find(({ id }) => id === actor.id) ?? {};
  // Later fields win, so the order matters: the primary shot replaces the record's headshot, and a
  // voice description from the form comes after the voice's own fields. A voice of their own
  // without a description gets a stand-by text.
  addActorDirect({
    ...person!,
    ...(auditions && { auditions }),
    ...(actorAuditions && { actorAuditions }),
    headshotPath: actor.images?.[primary] ?? actor.headshotPath,
    ...(!isOwn && voiceFields(creation.voice.getState().accepted)),
    ...(form.voiceDescription && { voiceDescription: form.voiceDescription }),
    ...(isOwn && {
      voiceDescription: form.voiceDescription || undescribedVoice,
      voiceSource: "cloned",
    }),
  } satisfies Actor);
  // The actor is in the store by now. The id goes back without waiting for the voice.
  if (isOwn) void giveOwnVoice(creation, actor.id);
  return actor.id;
}

/** Whoever went back after the first portrait may have written something else. */
function withVitals(actor: ActorRecord, form: ActorForm): ActorRecord {
  // An empty field in the form keeps what the record says, as with gender or height. The name,
  // vitals and influences are taken from the form even when empty.
  return {
    ...actor,
    vitals: vitalsOf(form),
    influences: influencesOf(form),
    name: form.name.trim(),
    ...writtenAgeAndBuild(form),
    gender: form.gender || actor.gender,
    ethnicity: form.ethnicity || actor.ethnicity,
    height: form.height || actor.height,
    weight: form.weight || actor.weight,
    hairColor: vitalsOf(form).hair || actor.hairColor,
    eyeColor: form.eyeColor || actor.eyeColor,
    skinTone: form.skinTone || actor.skinTone,
    distinguishingFeatures: form.distinguishingFeatures || actor.distinguishingFeatures,
  };
}
