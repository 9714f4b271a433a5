import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { type ReferenceImage, referenceViews } from "../../../common/cast.ts";
import { newId } from "../../../common/identifiers.ts";
import type { OrderKinds } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { asOrder, openOrders, receive } from "../../film/actor-orders.ts";
import { remembered } from "../../kit/remembered.ts";
import { useCastStore } from "../../stores/cast.ts";

/** Further views of a face. They belong to the headshot that they were made from, not to the panel that asked: they
 *  arrive long after most actors are stored, and are paid for. */
export interface Views {
  images: ReferenceImage[];
  isComing: boolean;
  /** The view that is being taken anew. */
  redoing?: string;
  /** Why there are none, or why one could not be taken anew. */
  error?: string;
}

/** Faces of unfinished actors find theirs again after a restart. */
const keptViews = remembered<Record<string, Views>>("qvtr_views_of_faces", {});
const viewsByFace = createStore<Record<string, Views | undefined>>(keptViews.read);
const noViews: Views = { images: [], isComing: false };

export function viewsOf(headshotPath: string | null | undefined): Views {
  return viewsByFace.getState()[headshotPath ?? ""] ?? noViews;
}

export function useViewsOf(headshotPath: string | null | undefined): Views {
  return useStore(viewsByFace, (views) => views[headshotPath ?? ""] ?? noViews);
}

export interface Face {
  headshotPath: string;
  /** A few physical traits. */
  actorDescription: string;
  workingActorId: string;
}

/** Asks for the five views of an accepted face. It gets them once, however often it is accepted; every actor who has
 *  this headshot by then gets them too. */
export async function askForViews({ headshotPath, actorDescription, workingActorId }: Face): Promise<void> {
  if (viewsToOrder(viewsOf(headshotPath)) === 0) return;
  setViews(headshotPath, { images: [], isComing: true });
  const order = newId("views");
  const request = { headshotPath, actorDescription, actorId: workingActorId };
  const coming = bridge()!.imageGenerateReferencePack(request, asOrder("views", headshotPath, order));
  takeInViews(headshotPath, await receive(order, coming));
}

/** How many are still to be paid for. */
export function viewsToOrder({ images, isComing }: Views): number {
  // The headshot's own copy alone means that none could be made.
  return isComing || images.length > 1 ? 0 : referenceViews.length;
}

/** Those that somebody had with this face before. */
export function bringBackViews(headshotPath: string, pictures: ReferenceImage[]): void {
  const images = pictures.filter(({ type }) => isView(type));
  if (images.length > 1 && viewsToOrder(viewsOf(headshotPath)) > 0) {
    viewsByFace.setState({ [headshotPath]: { images, isComing: false } });
  }
}

/** Those that were on their way when the window closed. */
export async function awaitViews(): Promise<void> {
  for (const { id, place: headshotPath } of await openOrders("views")) {
    setViews(headshotPath, { images: [], isComing: true });
    void receive<Pack>(id).then((pack) => takeInViews(headshotPath, pack));
  }
  for (const { id, about } of await openOrders("view")) void receiveView(about, id);
}

interface Pack {
  images: ReferenceImage[];
}

function takeInViews(headshotPath: string, pack: Result<Pack>): void {
  if (pack.success) setViews(headshotPath, { images: pack.images, isComing: false });
  else {
    console.warn("[cast] No further views of this face:", pack.error);
    setViews(headshotPath, { images: [], isComing: false, error: pack.error });
  }
  tellActors(headshotPath, pack.success ? "reference pack ready" : "ref pack error");
}

/** Takes one view anew, or for the first time where it failed or the studio ended before it. One at a time. */
export async function redoView(face: Face, type: string): Promise<void> {
  const { headshotPath, actorDescription, workingActorId } = face;
  if (viewsOf(headshotPath).redoing) return;
  const [order, about] = [newId("view"), { headshotPath, type }];
  const request = { type, headshotPath, actorDescription, actorId: workingActorId };
  const address = asOrder("view", `${headshotPath} ${type}`, order, about);
  await receiveView(about, order, bridge()!.imageRegenerateReference(request, address));
}

async function receiveView(
  { headshotPath, type }: OrderKinds["view"]["about"],
  order: string,
  coming?: Promise<Result<{ imagePath: string }>>,
): Promise<void> {
  const { images } = viewsOf(headshotPath);
  setViews(headshotPath, { images, isComing: false, redoing: type });
  const redone = await receive(order, coming);
  if (!redone.success) {
    setViews(headshotPath, { images, isComing: false, error: redone.error || "Image generation failed." });
    return;
  }
  // Those of the last faces alone are remembered here. An actor has them for good.
  const actor = useCastStore.getState().actors.find((each) => each.headshotPath === headshotPath);
  const known = images.length > 0 ? images : (actor?.generatedImages ?? []);
  const present = [{ type, path: redone.imagePath }, ...known];
  const inOrder = ["headshot", ...referenceViews].flatMap(
    (view) => present.find((image) => image.type === view) ?? [],
  );
  setViews(headshotPath, { images: inOrder, isComing: false });
  tellActors(headshotPath, "reference image redone");
}

/** An actor's pictures with the views of their present face: those of an earlier one go, photos stay. */
export function withViews(pictures: ReferenceImage[] | undefined, views: ReferenceImage[]): ReferenceImage[] {
  const photos = (pictures ?? []).filter(({ type }) => !isView(type));
  return [...views, ...photos];
}

function isView(type: string): boolean {
  return type === "headshot" || referenceViews.some((view) => view === type);
}

function setViews(headshotPath: string, views: Views): void {
  viewsByFace.setState({ [headshotPath]: views });
  if (views.images.length === 0) return;
  const { images } = views;
  const latest = Object.entries({ ...keptViews.read(), [headshotPath]: { images, isComing: false } }).slice(
    -20,
  );
  keptViews.write(Object.fromEntries(latest));
}

function tellActors(headshotPath: string, change: string): void {
  const { images } = viewsOf(headshotPath);
  const { actors, updateActor } = useCastStore.getState();
  for (const actor of actors) {
    const isWaiting = Boolean(actor.isGeneratingHeadshot || actor.generatingStatus);
    if (actor.headshotPath !== headshotPath || (images.length === 0 && !isWaiting)) continue;
    updateActor(
      actor.id,
      {
        ...(images.length > 0 && { generatedImages: withViews(actor.generatedImages, images) }),
        ...(isWaiting && { isGeneratingHeadshot: false, generatingStatus: undefined }),
      },
      change,
    );
  }
}
