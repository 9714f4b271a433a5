import type { RenderOptions } from "../../../common/cast/real-person.ts";
import { newId } from "../../../common/identifiers.ts";
import type { Result } from "../../../common/result.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { asOrder } from "../../film/actor-orders.ts";
import type { ActorForm } from "../create/actor-form.ts";
import { type Creation, formNow } from "../create/creation.ts";
import { photosOf } from "./person-state.ts";
import { readReferencePhotosBase64 } from "./photos.ts";
import { keepTexts, receivePerson, receivePortraits } from "./received-shots.ts";
import { influencesOf, vitalsOf } from "./vitals.ts";

/** The pictures of a real person: one portrait to try the words with, then the other shots. */

export async function shootTestPortrait(creation: Creation): Promise<void> {
  const { person } = creation;
  const form = formNow(creation);
  const { hollywoodDescription } = form;
  if (person.getState().shoot !== "writing" || !hollywoodDescription.trim()) return;
  const photos = photosOf(person.getState());
  const order = newId("person");
  person.setState({
    shoot: "shooting-test",
    phase: "synthesizing",
    shootError: null,
    description: hollywoodDescription,
    sentPhotos: photos,
    order,
  });
  let refusal: string | undefined;
  const stopListening = onStudioEvent("actor:creation-progress", ({ phase, error }) => {
    person.setState({ phase });
    refusal = error ?? refusal;
  });
  const coming = readReferencePhotosBase64(photos).then((referencePhotosBase64) =>
    bridge()!.actorCreateRealPerson(
      {
        vitals: vitalsOf(form),
        influences: influencesOf(form),
        hollywoodDescription,
        referencePhotosBase64,
        renderOptions: {
          portrait: true,
          threeQuarter: false,
          fullBody: false,
          closeUp: false,
          alternativeLook: false,
        },
      },
      asOrder("portraits", creation.workingActorId, order),
    ),
  );
  await receivePerson(creation, order, coming, () => refusal);
  stopListening();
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
  const all = { portrait: true, threeQuarter: true, fullBody: true, closeUp: true };
  const answer = await takeNewPortraits(creation, all);
  if (!answer?.success) return;
  keepTexts(creation);
  person.setState({ status: "Re-render complete!" });
  setTimeout(() => !person.getState().isRendering && person.setState({ status: null }), 3000);
}

/** Takes the shots from all photos, the new ones too. */
async function takeNewPortraits(
  creation: Creation,
  renderOptions: RenderOptions,
  physicalDescription?: string,
): Promise<Result | null> {
  const { person } = creation;
  const { actor, isRendering, description, bible, sentPhotos } = person.getState();
  if (!actor || isRendering) return null;
  const order = newId("portraits");
  person.setState({ isRendering: true, status: null, shootError: null, order });
  const photos = photosOf(person.getState()).filter((photo) => !sentPhotos.includes(photo));
  let refusal: string | undefined;
  const stopListening = onStudioEvent("actor:creation-progress", ({ message, error }) => {
    person.setState({ status: message });
    refusal = error ?? refusal;
  });
  const coming = readReferencePhotosBase64(photos).then((referencePhotosBase64) => {
    // The actor keeps them, whatever becomes of the shots.
    person.setState({ sentPhotos: [...sentPhotos, ...photos] });
    return bridge()!.actorRerenderImages(
      {
        actorId: actor.id,
        hollywoodDescription: description,
        synthesizedDescription: bible,
        renderOptions,
        physicalDescription,
        referencePhotosBase64,
      },
      asOrder("portraits", actor.id, order),
    );
  });
  const answer = await receivePortraits(creation, order, coming, () => refusal);
  stopListening();
  return answer;
}

function physicalSummary({ build, height, weight }: ActorForm): string {
  return [build, height, weight].filter(Boolean).join(", ");
}
