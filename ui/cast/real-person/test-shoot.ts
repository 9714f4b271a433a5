/*
 * Orders portraits in stages: a first one from the form, retakes with notes, the shots still
 * missing, and a full retake with edited texts. Every stage ends in one function that marks the
 * person as rendering, reads the photos, asks the studio and hands the pending answer on to be
 * received. The stages pass texts along through the person store, so they must write there before
 * they order. Receiving the answer ends the rendering state, which otherwise holds back further
 * orders.
 */
import type {
  NewPortraitsRequest,
  PortraitKind,
  ReferencePhoto,
  RenderOptions,
} from "../../../common/cast/real-person.ts";
import type { ActorRecord } from "../../../common/cast.ts";
import { newId } from "../../../common/identifiers.ts";
import type { ProjectAddress } from "../../../common/project.ts";
import { bridge } from "../../bridge.ts";
import { asOrder } from "../../film/actor-orders.ts";
import { type ActorForm, formNow } from "../create/actor-form.ts";
import type { Creation } from "../create/creation.ts";
import { photosOf } from "./person-state.ts";
import { readReferencePhotosBase64 } from "./photos.ts";
import { type NewShots, receiveShots } from "./received-shots.ts";
import { influencesOf, vitalsOf } from "./vitals.ts";

/** The pictures of a real person: one portrait to try the words with, then the other shots. */

export async function shootTestPortrait(creation: Creation): Promise<void> {
  const { person } = creation;
  const form = formNow(creation);
  const { hollywoodDescription } = form;
  // The stage itself is the lock: it leaves "writing" right below, so a second call returns here.
  // A shoot that fails without an actor goes back to "writing" and can be tried again.
  if (person.getState().shoot !== "writing" || !hollywoodDescription.trim()) return;
  // Clearing the sent photos makes sure that those in the slots go along, as there is no actor yet
  // who could have them.
  person.setState({
    shoot: "shooting-test",
    phase: "synthesizing",
    description: hollywoodDescription,
    sentPhotos: [],
  });
  const onlyPortrait = { threeQuarter: false, fullBody: false, closeUp: false, alternativeLook: false };
  await takeShots(creation, (referencePhotosBase64, order) =>
    bridge()!.actorCreateRealPerson(
      {
        vitals: vitalsOf(form),
        influences: influencesOf(form),
        hollywoodDescription,
        referencePhotosBase64,
        renderOptions: { portrait: true, ...onlyPortrait },
      },
      order,
    ),
  );
}

/** The director's notes add up: each shoot hears all of them. */
export async function reshootTestPortrait(creation: Creation): Promise<void> {
  const { person } = creation;
  const { actor, isRendering, description, notes } = person.getState();
  if (!actor || isRendering) return;
  // With the description "Calm" and the note "smile", the new description is "Calm", a blank line
  // and "Director notes: smile". The notes are emptied so the next retake doesn't add them twice.
  // This must come before the order, which reads the description from the store.
  person.setState({
    shoot: "shooting-test",
    phase: null,
    notes: "",
    description: notes.trim() ? `${description}\n\nDirector notes: ${notes}` : description,
  });
  await takeNewPortraits(creation, { portrait: true }, physicalSummary(formNow(creation)));
}

/** "Looks good": all that isn't there yet. After a shoot that was cut off nobody pays again for what it brought. */
export async function renderAllShots(creation: Creation): Promise<void> {
  const { person } = creation;
  const { actor, isRendering } = person.getState();
  if (!actor || isRendering) return;
  // The receiving side reads this stage when it starts: any answer then leads to "done", while a
  // call that threw leads back to "test-shot".
  person.setState({ shoot: "rendering-all" });
  // If portrait and fullBody are there, this asks for threeQuarter and closeUp only.
  const missing = Object.fromEntries(missingShots(actor).map((kind) => [kind, true]));
  await takeNewPortraits(creation, missing, physicalSummary(formNow(creation)));
}

export function missingShots(actor: ActorRecord | null): PortraitKind[] {
  return usualShots.filter((kind) => !actor?.images?.[kind]);
}

/**
 * An alternative look is not among them, so it is neither counted as missing nor taken again.
 */
const usualShots = ["portrait", "threeQuarter", "fullBody", "closeUp"] as const;

/** Only here do the edited texts become the actor's. */
export async function rerenderAllWithDescription(creation: Creation): Promise<void> {
  const { person } = creation;
  const all = Object.fromEntries(usualShots.map((kind) => [kind, true]));
  if (!(await takeNewPortraits(creation, all))) return;
  // Receiving the shots clears the status at its end, so this message can only be set afterwards.
  person.setState({ status: "Re-render complete!" });
  // If another shoot has begun within the three seconds, the status belongs to it and is left
  // alone.
  setTimeout(() => !person.getState().isRendering && person.setState({ status: null }), 3000);
}

async function takeNewPortraits(
  creation: Creation,
  renderOptions: RenderOptions,
  physicalDescription?: string,
): Promise<boolean> {
  // Read at the moment of ordering, so texts that a caller has just stored are included.
  const { actor, isRendering, description, bible } = creation.person.getState();
  if (!actor || isRendering) return false;
  const wanted: NewPortraitsRequest = {
    actorId: actor.id,
    hollywoodDescription: description,
    synthesizedDescription: bible,
    renderOptions,
    physicalDescription,
  };
  return takeShots(creation, (referencePhotosBase64, order) =>
    bridge()!.actorRerenderImages({ ...wanted, referencePhotosBase64 }, order),
  );
}

/** From the photos that are in the slots now. Where the actor has the same ones already, none are sent. */
function takeShots(
  creation: Creation,
  ask: (photos: ReferencePhoto[], order: ProjectAddress) => Promise<NewShots>,
): Promise<boolean> {
  const { person, workingActorId } = creation;
  const { actor, sentPhotos } = person.getState();
  const order = newId("portraits");
  // This happens before anything is awaited, so a second click already finds the person rendering.
  person.setState({ isRendering: true, status: null, shootError: null, order });
  const photos = photosOf(person.getState());
  // Order doesn't matter: [a, b] matches [b, a], but [a, c] doesn't. The lengths are compared too,
  // or a removed photo would go unnoticed.
  const isSent = photos.length === sentPhotos.length && photos.every((photo) => sentPhotos.includes(photo));
  const coming = readReferencePhotosBase64(isSent ? [] : photos).then(async (read) => {
    // The first portrait has no actor to belong to, so its order goes under the working id.
    const answer = await ask(read, asOrder("portraits", actor?.id ?? workingActorId, order));
    // Only a success counts as delivered, so after a failure the same photos are sent again. The
    // list is the one from the start of the shoot, even if the slots have changed since.
    if (answer.success) person.setState({ sentPhotos: photos });
    return answer;
  });
  // The promise is handed over unawaited, so listening for progress starts at once, and a failure
  // to read the photos is handled like one of the shoot.
  return receiveShots(creation, order, coming);
}

function physicalSummary({ build, height, weight }: ActorForm): string {
  // Empty parts leave no comma behind: "slim", no height and "60 kg" give "slim, 60 kg".
  return [build, height, weight].filter(Boolean).join(", ");
}
