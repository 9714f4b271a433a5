import { assumedAgeAndBuild, notSpecified, writtenAgeAndBuild } from "../../../common/cast/appearance.ts";
import type { CastingCharacter } from "../../../common/cast.ts";
import { newId, uniqueTime } from "../../../common/identifiers.ts";
import { type OrderKinds, orderNames } from "../../../common/orders.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { answerTo, asOrder, forgetOrders, openOrders } from "../../film/actor-orders.ts";
import { announce } from "../../film/late-toasts.ts";
import type { AdOperations } from "../../stores/app-bridge.ts";
import { saveCastNow, useCastStore } from "../../stores/cast.ts";
import { folderOfFilm, idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useAdReviewStore } from "../review/ad-review.ts";
import { giveRole } from "./casting.ts";
import { attempt, whileFilmIsOpen } from "./in-film.ts";

type Wish = OrderKinds["headshots"]["about"];
type Headshots = OrderKinds["headshots"]["answer"];

/** Orders whose session goes on in this window. */
const inHand = new Set<string>();

/** Describes somebody, has them painted three times, and takes the one that the film-maker chooses into the library. */
export const createActorFromDescription: AdOperations["createActorFromDescription"] = (wanted) => {
  const wish = { ...wanted, film: folderOfFilm() };
  const order = newId("headshots");
  return holdSession(wish, order, paint(wish, order));
};

function paint(wish: Wish, order: string, description = wish.description): Promise<Result<Headshots>> {
  inHand.add(order);
  const place = `${wish.castAs ?? ""} ${description}`;
  const request = { description, actorId: `actor-custom-${uniqueTime()}` };
  return bridge()!.actorCreateVariationsFromDescription(request, asOrder("headshots", place, order, wish));
}

/** Sessions that ended with their window, or when another film was opened. What was painted for them waits, and a toast
 *  leads there. */
export async function awaitSessions(): Promise<void> {
  const toast = { film: projectToken(), noun: orderNames.headshots, room: "cast" } as const;
  for (const { id, about } of await openOrders("headshots")) {
    const isOfOpenFilm = about.film ? idOfFilmAt(about.film) === projectToken() : !folderOfFilm();
    if (!isOfOpenFilm || inHand.has(id)) continue;
    inHand.add(id);
    const answer = answerTo<Result<Headshots>>(id);
    void received(id, answer).then(
      ({ character }) => {
        const open = () => void holdSession(about, id, answer);
        announce({ ...toast, text: titleOf(about, character), open });
      },
      (error) => announce({ ...toast, text: messageOf(error), hasFailed: true }),
    );
  }
}

/** The pictures stay ordered until somebody has chosen from them, or wants none. */
async function received(order: string, coming: Promise<Result<Headshots> | null>): Promise<Headshots> {
  const answer = await coming;
  if (answer?.success) return answer;
  forgetOrders([order]);
  throw new Error(answer?.error || "Actor generation failed");
}

function holdSession(wish: Wish, order: string, coming: Promise<Result<Headshots> | null>) {
  return attempt("Failed to create actor", async () => {
    /** The pictures that are shown, and those that may follow. */
    let orders = [order];
    try {
      let { character, imagePaths } = await whileFilmIsOpen(received(order, coming));
      const { openModal, setItems, setIsRegenerating, setProblem } = useAdReviewStore.getState();
      const options = () => imagePaths.map((imagePath, i) => ({ imagePath, caption: `Option ${i + 1}` }));

      async function onRegenerate(notes: string) {
        // What arrives late must not stand among the pictures of a later question.
        const isAsked = () => useAdReviewStore.getState()._onRegenerate === onRegenerate;
        setIsRegenerating(true);
        try {
          const more = notes.trim() ? `. Additional notes: ${notes}` : "";
          const anew = newId("headshots");
          orders.push(anew);
          const next = await received(anew, paint(wish, anew, wish.description + more));
          if (isAsked() && next.imagePaths.length > 0) {
            forgetOrders(orders.filter((each) => each !== anew));
            orders = [anew];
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
          title: titleOf(wish, character),
          subtitle: `${character.name} · ${character.age} · ${character.ethnicity} · ${character.build || "average"} build`,
          items: options(),
          onRegenerate,
        }),
      );
      forgetOrders(orders);
      if (choice.type === "cancel") return { success: false, error: "Casting session cancelled." };

      const headshotPath = imagePaths[choice.index];
      const { createActor, updateActor } = useCastStore.getState();
      const id = createActor({ ...recordOf(character), headshotPath });
      if (headshotPath) updateActor(id, { headshotPath }, "headshot from AD casting session");
      saveCastNow();
      if (wish.castAs) await giveRole(wish.castAs, id);
      useCastStore.getState().setSelectedActor(id);
      useProjectStore.getState().setAppMode("cast");
      return { success: true, actorName: character.name, actorId: id };
    } finally {
      for (const each of orders) inHand.delete(each);
    }
  });
}

function titleOf({ castAs }: Wish, { name }: CastingCharacter): string {
  return `Casting Session — ${castAs || name || "New Character"}`;
}

function recordOf(person: CastingCharacter) {
  return {
    name: person.name || "Untitled Actor",
    ...assumedAgeAndBuild,
    ...writtenAgeAndBuild({ age: Number(person.age) || undefined, build: person.build }),
    gender: person.gender || "male",
    ethnicity: person.ethnicity || notSpecified,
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
