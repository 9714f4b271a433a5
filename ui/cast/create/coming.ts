import { newId } from "../../../common/identifiers.ts";
import { orderNames } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import type { VoicePreview } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { answerTo, closeOnceKept, forgetOrders, openOrders, receive } from "../../film/actor-orders.ts";
import { announce, dismissLateToast, useLateToasts } from "../../film/late-toasts.ts";
import { remembered } from "../../kit/remembered.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { projectToken } from "../../stores/film.ts";
import { useBoard } from "../board/board.ts";
import { takePlace } from "../voice/account-places.ts";
import { awaitClones } from "../voice/sample-clones.ts";
import { voiceFields } from "../voice/voice-choice.ts";
import { formOf } from "./actor-form.ts";
import { buildHeadshotPromptFromForm, buildPhysicalDescription } from "./form-in-words.ts";
import { assumedGender, readGender, unknownGender } from "./gender.ts";
import { isOfUnfinished } from "./kept-records.ts";
import { newWorkingActorId, type PaintedFace, paintFace } from "./paint-face.ts";
import { askForViews, awaitViews, type Face, viewsOf } from "./views.ts";

/** The record of an actor names the orders of a face and a voice that are on their way. So they find whoever waits for
 *  them, whatever becomes of the window. */

export type DesignedVoices = Result<{ previews: VoicePreview[] }>;

export const renderingFace = { isGeneratingHeadshot: true, generatingStatus: "Rendering headshot…" };
const renderingViews = { isGeneratingHeadshot: true, generatingStatus: "Generating reference images…" };

/** Of somebody who waits for no face. */
export const noFaceComing = {
  faceOrder: undefined,
  isGeneratingHeadshot: false,
  generatingStatus: undefined,
};

/** Somebody who is made at random, as long as they are not in the library. */
export const halfMade = remembered<Partial<Actor> | null>("qvtr_half_made_actor", null);

export function storeHalfMade(): string {
  const { isGeneratingHeadshot, generatingStatus, ...actor } = halfMade.read()!;
  const { images } = viewsOf(actor.headshotPath);
  halfMade.forget();
  const views = images.length > 0 && { generatedImages: images };
  const actorId = useCastStore.getState().createActor({ ...actor, ...views });
  if (actor.headshotPath) expectViews(actorId, faceOf(actor, actor.headshotPath));
  return actorId;
}

export function whoWaits(field: "faceOrder" | "voiceOrder", order: string): Partial<Actor> | undefined {
  const everybody = [...useCastStore.getState().actors, halfMade.read()];
  return everybody.find((each) => each?.[field] === order) ?? undefined;
}

export function changeActor(actor: Partial<Actor>, changes: Partial<Actor>, what: string): void {
  if (actor.id) useCastStore.getState().updateActor(actor.id, changes, what);
  else halfMade.write({ ...halfMade.read(), ...changes });
}

/** What an earlier window has ordered. Called once, when the library is there. */
export async function awaitActorOrders(): Promise<void> {
  const kinds = ["face", "portraits", "voices"] as const;
  const orders = (await Promise.all(kinds.map(openOrders))).flat().map(({ id }) => id);
  void awaitClones();
  // Nobody who is stored now has to order them again.
  await awaitViews();
  if (halfMade.read()) storeHalfMade();
  for (const { id, faceOrder, voiceOrder } of useCastStore.getState().actors) {
    if (faceOrder) void awaitFace(id, faceOrder);
    if (voiceOrder) void giveVoice(voiceOrder, answerTo(voiceOrder)).catch(console.warn);
  }
  // What came in the last moment of the other window was taken in, and is named by nobody any more.
  const isAwaited = (order: string) => whoWaits("faceOrder", order) ?? whoWaits("voiceOrder", order);
  forgetOrders(orders.filter((order) => !isAwaited(order) && !isOfUnfinished(order)));
}

/** Somebody who was stored without a face gets one while the user goes on. It is painted from the record, which says more
 *  than a form with nothing but a name. */
export function orderFace(actorId: string): void {
  const actor = useCastStore.getState().actors.find(({ id }) => id === actorId);
  const order = newId("face");
  const form = formOf(actor);
  const prompt = buildHeadshotPromptFromForm(actor?.isGenderOpen ? { ...form, gender: "" } : form);
  void awaitFace(actorId, order, paintFace(prompt, newWorkingActorId(), order));
}

async function awaitFace(actorId: string, order: string, coming?: Promise<PaintedFace>): Promise<void> {
  expectFace(actorId, order);
  giveFace(order, await receive(order, coming));
}

/** The face that is being painted becomes the actor's. */
export function expectFace(actorId: string, order: string): void {
  changeActor({ id: actorId }, { faceOrder: order, ...renderingFace }, "headshot generating");
}

export function giveFace(order: string, made: PaintedFace): void {
  const actor = whoWaits("faceOrder", order);
  if (!actor) return;
  if (made.success) {
    const headshotPath = made.imagePath;
    changeActor(actor, { faceOrder: undefined, headshotPath, ...renderingViews }, "headshot ready");
    return void askForViewsOf(actor, headshotPath);
  }
  console.error("[cast] No face:", made.error);
  const isAssumed = actor.isGenderOpen && actor.gender === assumedGender;
  const gender = isAssumed ? unknownGender : actor.gender;
  changeActor(actor, { isGenderOpen: undefined, gender, ...noFaceComing }, "headshot failed");
  // Of a random actor nobody knows what to expect.
  if (actor.creationMethod !== "random") tellOfNoFace(actor, made.error);
}

/** Until they have another one. */
function tellOfNoFace({ id, name, headshotPath }: Partial<Actor>, error?: string): void {
  const open = () => useBoard.setState({ profileActorId: id! });
  const text = `${name}: ${error ?? "The studio was closed before it was ordered."}`;
  announce({ noun: orderNames.face, text, hasFailed: true, film: projectToken(), room: "cast", open });
  const stop = useCastStore.subscribe(({ actors }) => {
    const actor = actors.find((each) => each.id === id);
    if (actor && actor.headshotPath === headshotPath) return;
    stop();
    useLateToasts
      .getState()
      .toasts.filter((toast) => toast.text === text)
      .forEach(dismissLateToast);
  });
}

async function askForViewsOf(actor: Partial<Actor>, headshotPath: string): Promise<void> {
  const gender = actor.isGenderOpen ? await readGender(actor.id!, headshotPath) : actor.gender;
  await askForViews(faceOf({ ...actor, gender }, headshotPath));
}

/** The views that a face has, or that are on their way to it, are not made again. */
export function expectViews(actorId: string, face: Face): void {
  void askForViews(face);
  if (viewsOf(face.headshotPath).isComing) {
    changeActor({ id: actorId }, renderingViews, "ref pack generating");
  }
}

function faceOf(actor: Partial<Actor>, headshotPath: string): Face {
  const actorDescription = buildPhysicalDescription(formOf(actor as Actor));
  return { headshotPath, actorDescription, workingActorId: newWorkingActorId() };
}

/** The first of the designed voices becomes the actor's. */
export async function giveVoice(order: string, coming: Promise<DesignedVoices | null>): Promise<void> {
  try {
    const designed = await coming;
    if (designed?.success === false) throw new Error(designed.error);
    const [preview] = designed?.previews ?? [];
    const actor = whoWaits("voiceOrder", order);
    if (!actor) return;
    if (!preview) return changeActor(actor, { voiceOrder: undefined }, "no voice");
    const name = `${actor.name} Voice`;
    const description = actor.voiceDescription || actor.description || "";
    const { generatedVoiceId } = preview;
    const saved = await takePlace((order) =>
      bridge()!.voiceSaveDesigned({ name, description, generatedVoiceId }, order),
    );
    if (!saved.success) throw new Error(saved.error);
    const { voiceId, samplePath } = saved;
    // By now they may be in the library, or given up.
    const present = whoWaits("voiceOrder", order);
    const voice = voiceFields({ voiceId, samplePath, name, source: "designed" });
    if (present) changeActor(present, { voiceOrder: undefined, ...voice }, "voice ready");
    else await bridge()!.voiceDelete({ voiceId });
  } finally {
    closeOnceKept(order);
  }
}
