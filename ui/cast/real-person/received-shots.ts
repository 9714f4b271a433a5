import { headshotAmong, type Portraits, withPortraits } from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { messageOf, type Result } from "../../../common/result.ts";
import { onStudioEvent } from "../../bridge.ts";
import { answerTo, closeOnceKept } from "../../film/actor-orders.ts";
import { pictureChanged } from "../../kit/picture.tsx";
import type { Creation } from "../create/creation.ts";
import type { Person } from "./person-state.ts";

/** The first portrait makes the actor. */
export type NewShots = Result<{ actor: ActorRecord } | { images: Portraits }>;

/** What comes of a real person's shoot, whether this window has ordered it or the one before it. Tells whether anything
 *  did. Shots that failed stay as they were. */
export async function receiveShots(
  { person }: Creation,
  order: string,
  coming: Promise<NewShots | null> = answerTo(order),
): Promise<boolean> {
  const { actor: before, shoot } = person.getState();
  let refusal: string | undefined;
  const stopListening = onStudioEvent("actor:creation-progress", ({ phase, message, error }) => {
    person.setState(before ? { status: message } : { phase });
    refusal = error ?? refusal;
  });
  let failure = before ? "Re-render failed." : "Generation failed.";
  const answer = await coming.catch((error) => {
    console.error("[real-person] The shoot failed:", error);
    failure = messageOf(error) || failure;
    return null;
  });
  stopListening();
  closeOnceKept(order);
  if (answer?.success) {
    person.setState((now) => withShots(now, answer));
    const isMissing = !person.getState().actor?.images?.portrait;
    failure = refusal ?? (isMissing ? "The portrait could not be taken." : "");
  } else failure = answer?.error || failure;
  person.setState({
    ...{ isRendering: false, status: null, order: null, shootError: failure || null },
    shoot: shootAfter(shoot, before !== null, answer),
    ...(shoot === "shooting-test" && { primary: "portrait" }),
  });
  return answer?.success === true;
}

function shootAfter(shoot: Person["shoot"], hadActor: boolean, answer: NewShots | null): Person["shoot"] {
  if (!hadActor) return answer?.success ? "test-shot" : "writing";
  return shoot === "done" || (shoot === "rendering-all" && answer) ? "done" : "test-shot";
}

function withShots({ actor, shoot, description, bible }: Person, shots: NewShots & { success: true }) {
  if ("actor" in shots) return { actor: shots.actor, bible: shots.actor.synthesizedDescription ?? "" };
  const { images } = shots;
  // They lie where the earlier ones lay.
  for (const path of Object.values(images)) pictureChanged(path);
  // Words that were refused go, and so does the bible that was written from them.
  const wasRefused =
    images.portrait && !actor?.images?.portrait && description !== actor?.hollywoodDescription;
  const presentBible = wasRefused ? description : bible;
  // All shots were taken anew from the edited texts: these are the actor's now.
  const hasNewTexts = wasRefused || shoot === "test-shot" || shoot === "done";
  return {
    bible: presentBible,
    actor: actor && {
      ...actor,
      images: { ...actor.images, ...images },
      generatedImages: withPortraits(actor.generatedImages, images),
      headshotPath: actor.headshotPath ?? headshotAmong(images),
      ...(hasNewTexts && {
        hollywoodDescription: description,
        synthesizedDescription: presentBible,
        description: presentBible,
      }),
    },
  };
}
