import { notSpecified } from "../../../common/cast/appearance.ts";
import type { ActorRecord, CastingCharacter } from "../../../common/cast.ts";
import { uniqueTime } from "../../../common/identifiers.ts";
import { messageOf } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { useAdReviewStore } from "../../stores/ad-review.ts";
import { type AdOperations, appBridge } from "../../stores/app-bridge.ts";
import { saveCastNow, useCastStore } from "../../stores/cast.ts";
import { useProjectStore } from "../../stores/project.ts";
import { attempt, whileFilmIsOpen } from "./in-film.ts";

type Candidate = ActorRecord<unknown>;

/** Gives a role to whoever fits its description best, of all the user's actors. */
export const castCharacter: AdOperations["castCharacter"] = ({ characterName, description }) =>
  attempt("Failed to cast character", async () => {
    const { actors, addMissingActors } = useCastStore.getState();
    const library = await whileFilmIsOpen(
      bridge()
        ?.actorsLoadGlobal()
        .catch(() => null) ?? Promise.resolve(null),
    );
    const known = new Set(actors.map(({ id }) => id));
    const others = (library?.actors ?? []).filter(({ id }) => !known.has(id));
    const candidates: Candidate[] = [...actors, ...others];
    if (candidates.length === 0) {
      const error = "No actors in your library yet. Upload a headshot or describe a new actor first.";
      return { success: false, noMatch: true, error };
    }
    const scores = candidates.map((actor) => suitability(actor, description));
    const best = Math.max(...scores);
    if (best === 0) {
      const error = `No actor in your library matches "${description}". Upload a headshot or describe a new actor and I'll cast them.`;
      return { success: false, noMatch: true, error };
    }
    const actor = candidates[scores.indexOf(best)]!;
    addMissingActors(others.filter(({ id }) => id === actor.id));
    await giveRole(characterName, actor.id);
    return { success: true, actorName: actor.name, actorId: actor.id };
  });

/** How well an actor suits a description, by its words, an age and a gender in it. */
export function suitability(actor: Candidate, description: string): number {
  const wanted = description.toLowerCase();
  const { name, gender, ethnicity, build, hairColor, skinTone, description: about, age } = actor;
  const traits = [name, gender, ethnicity, build, hairColor, skinTone, about, age].join(" ").toLowerCase();
  let score = wanted.split(/\s+/).filter((word) => word.length > 2 && traits.includes(word)).length;
  const wantedAge = /\b(\d\d)s?\b/.exec(wanted)?.[1];
  if (wantedAge && age !== undefined) {
    const apart = Math.abs(Number(age) - Number(wantedAge));
    if (apart <= 5) score += 3;
    else if (apart <= 10) score += 1;
  }
  if (/\b(man|male|guy)\b/.test(wanted) && gender === "male") score += 2;
  if (/\b(woman|female|girl|lady)\b/.test(wanted) && gender === "female") score += 2;
  return score;
}

/** The role may be written in any letter case. */
async function giveRole(characterName: string, actorId: string): Promise<void> {
  const { castAssignments, assignActorToCharacter, setSelectedActor } = useCastStore.getState();
  const wanted = characterName.trim().toUpperCase();
  const role = castAssignments.find((each) => each.characterName.toUpperCase() === wanted);
  assignActorToCharacter(role?.characterName ?? wanted, actorId);
  setSelectedActor(actorId);
  useProjectStore.getState().setAppMode("cast");
  await appBridge.saveProject?.();
}

/** Describes somebody, has them painted three times, and takes the one that the film-maker chooses into the library. */
export const createActorFromDescription: AdOperations["createActorFromDescription"] = ({
  description,
  castAs,
}) =>
  attempt("Failed to create actor", async () => {
    const paint = async (words: string) => {
      const actorId = `actor-custom-${uniqueTime()}`;
      const answer = await bridge()!.actorCreateVariationsFromDescription({ description: words, actorId });
      if (!answer.success) throw new Error(answer.error || "Actor generation failed");
      return answer;
    };
    let { character, imagePaths } = await whileFilmIsOpen(paint(description));
    const { openModal, setItems, setIsRegenerating, setProblem } = useAdReviewStore.getState();
    const options = () => imagePaths.map((imagePath, i) => ({ imagePath, caption: `Option ${i + 1}` }));

    async function onRegenerate(notes: string) {
      // What arrives late must not stand among the pictures of a later question.
      const isAsked = () => useAdReviewStore.getState()._onRegenerate === onRegenerate;
      setIsRegenerating(true);
      try {
        const more = notes.trim() ? `. Additional notes: ${notes}` : "";
        const next = await paint(description + more);
        if (isAsked() && next.imagePaths.length > 0) {
          ({ character, imagePaths } = next);
          setItems(options());
        }
      } catch (error) {
        // The earlier ones can still be chosen.
        if (isAsked()) setProblem(`No new options: ${messageOf(error)}`);
      } finally {
        if (isAsked()) setIsRegenerating(false);
      }
    }
    const choice = await whileFilmIsOpen(
      openModal({
        title: `Casting Session — ${castAs || character.name || "New Character"}`,
        subtitle: `${character.name} · ${character.age} · ${character.ethnicity} · ${character.build || "average"} build`,
        items: options(),
        onRegenerate,
      }),
    );
    if (choice.type === "cancel") return { success: false, error: "Casting session cancelled." };

    const headshotPath = imagePaths[choice.index];
    const { createActor, updateActor } = useCastStore.getState();
    const id = createActor({ ...recordOf(character), headshotPath });
    if (headshotPath) updateActor(id, { headshotPath }, "headshot from AD casting session");
    saveCastNow();
    if (castAs) await giveRole(castAs, id);
    useCastStore.getState().setSelectedActor(id);
    useProjectStore.getState().setAppMode("cast");
    return { success: true, actorName: character.name, actorId: id };
  });

function recordOf(person: CastingCharacter) {
  return {
    name: person.name || "Untitled Actor",
    age: Number(person.age) || 30,
    gender: person.gender || "male",
    ethnicity: person.ethnicity || notSpecified,
    build: person.build || "Average",
    height: person.height || notSpecified,
    hairColor: person.hairColor || notSpecified,
    hairStyle: person.hairStyle || notSpecified,
    eyeColor: person.eyeColor || notSpecified,
    skinTone: person.skinTone || notSpecified,
    distinguishingFeatures: person.distinguishingFeatures ?? "",
    description: person.description ?? "",
    influences: person.influences ?? "",
    voiceDescription: person.voiceDescription ?? "",
    consistencyScore: 88 + Math.floor(Math.random() * 8),
    creationMethod: "describe" as const,
  };
}
