import { sceneKey } from "../../common/continuity.ts";
import { placeOfPicture } from "../../common/direct/picture-slot.ts";
import { buildCharacterPackages } from "../../common/direct/scene-cast.ts";
import type { Order } from "../../common/orders.ts";
import { firstOf } from "../../common/words.ts";
import { filmSettled } from "../film/film-commands.ts";
import { projectReady } from "../film/loading.ts";
import { ordersOf, useOrders } from "../film/orders.ts";
import { typingRests } from "../kit/typing-rests.ts";
import { photosOnTheirWay } from "../pictures/dropped-photos.ts";
import { type Actor, useCastStore } from "../stores/cast.ts";
import { filmRecords } from "./film-records.ts";
import { type Action, useDirectRoom } from "./room-state.ts";
import type { CastEntry } from "./scene/scene-cast.ts";

/** What scenes are filmed with may still be on its way. The take would not begin with it, and pay for another picture, or for
 *  a stranger in place of somebody whose face is being painted. */

export function isAwaitingPictures(scenes: readonly number[]): boolean {
  return awaitedBy(scenes).some((id) => !givenUp.has(id)) || photosFor(scenes).length > 0;
}

/** Answers whether all is there, and the take still wanted: another press, scene or film gives it up, and so does whoever signs
 *  out. What has not come after five minutes is not waited for again. */
export async function picturesAreThere(action: Action, scenes: readonly number[]): Promise<boolean> {
  if (!isAwaitingPictures(scenes)) return true;
  const faces = comingFaces(scenes);
  const waitingAction = { ...action, faces: faces.map(({ name }) => name) };
  const failedBefore = failedFor(scenes);
  useDirectRoom.setState({ waitingAction });
  const isWaiting = () => useDirectRoom.getState().waitingAction === waitingAction;
  const photos = await Promise.all(photosFor(scenes));
  const hasCome = await nothingIsAwaited(() => (isWaiting() ? awaitedBy(scenes) : []));
  // While the film is read again, after Undo for one, its pictures wait to be taken in.
  await filmSettled();
  await projectReady();
  await typingRests();
  if (!isWaiting()) return false;
  const { actors } = useCastStore.getState();
  const hasFailed =
    !hasCome ||
    photos.some(({ error }) => error) ||
    failedFor(scenes).some((id) => !failedBefore.includes(id)) ||
    faces.some(({ id, headshotPath }) =>
      actors.some((actor) => actor.id === id && !actor.faceOrder && actor.headshotPath === headshotPath),
    );
  useDirectRoom.setState({ waitingAction: null, ...(hasFailed && { localError: pictureFailed }) });
  return !hasFailed;
}

/** What the press waits for, for whoever has pressed. */
export function useWaitingWords(): string | undefined {
  const action = useDirectRoom((state) => state.waitingAction);
  if (!action) return undefined;
  const { faces } = action;
  return faces.length > 0
    ? `Waiting for the face of ${firstOf(faces, 2)}`
    : "Waiting for the scene's pictures";
}

const pictureFailed =
  "Nothing was filmed, because a picture of the scene did not come. Press again to film without it.";

const longestWait = 5 * 60_000;

/** Orders that somebody has waited for in vain. */
const givenUp = new Set<string>();

/** Waits for what a picture of a scene is painted from: that of its place, and the faces of those whom it shows. */
export async function partsAreThere(sceneNumber: number, cast: readonly CastEntry[]): Promise<void> {
  const ofPlace = placeOfPicture({ sceneNumber, shows: "location" });
  const isOfPlace = ({ place, isLate }: Order) => place === ofPlace && !isLate;
  await nothingIsAwaited(() => [
    ...idsOf(ordersOf("picture").inWork.filter(isOfPlace)),
    ...cast.flatMap(({ actorId }) => faceOrderOf(actorWith(actorId)) ?? []),
  ]);
}

export function isFaceComing(actorId: string | null): boolean {
  return faceOrderOf(actorWith(actorId)) !== undefined;
}

/** Nothing comes of one that nobody waits for here: a friend's film names what was ordered on their computer. */
function faceOrderOf(actor?: Pick<Actor, "faceOrder" | "isGeneratingHeadshot">): string | undefined {
  return actor?.isGeneratingHeadshot ? actor.faceOrder : undefined;
}

const actorWith = (actorId: string | null) => useCastStore.getState().actors.find(({ id }) => id === actorId);

/** Answers whether it has come in time. */
function nothingIsAwaited(awaited: () => string[]): Promise<boolean> {
  const orders = () => awaited().filter((id) => !givenUp.has(id));
  return new Promise((resolve) => {
    const end = (hasCome: boolean) => {
      clearTimeout(timer);
      for (const stop of stops) stop();
      // What has just come is taken in by then.
      setTimeout(() => resolve(hasCome));
    };
    const look = () => {
      if (orders().length === 0) end(true);
    };
    const timer = setTimeout(() => {
      for (const id of orders()) givenUp.add(id);
      end(false);
    }, longestWait);
    const stops = [useOrders, useCastStore, useDirectRoom].map((store) => store.subscribe(look));
    look();
  });
}

/** The orders of what is being painted for the scenes, and of the faces of those who play in them. */
function awaitedBy(scenes: readonly number[]): string[] {
  const orders = [...ordersOf("picture").inWork, ...ordersOf("storyboard").inWork];
  const pictures = idsOf(orders.filter((order) => !order.isLate && isFor(scenes)(order)));
  const faces = comingFaces(scenes).map(({ faceOrder }) => faceOrder!);
  return [...pictures, ...faces];
}

function comingFaces(scenes: readonly number[]): Pick<Actor, "id" | "name" | "headshotPath" | "faceOrder">[] {
  const film = filmRecords();
  const cast = film.scenes
    .filter(({ number }) => scenes.includes(number))
    .flatMap((scene) => buildCharacterPackages(film, scene))
    .flatMap(({ actor }) => (actor && faceOrderOf(actor) ? actor : []));
  return [...new Set(cast)];
}

function failedFor(scenes: readonly number[]): string[] {
  const orders = [...ordersOf("picture").failed, ...ordersOf("storyboard").failed];
  return idsOf(orders.filter(isFor(scenes)));
}

const idsOf = (orders: readonly Order[]) => orders.map(({ id }) => id);

const photosFor = (scenes: readonly number[]) =>
  scenes.flatMap((number) => photosOnTheirWay(`${sceneKey(number)}/`));

const isFor = (scenes: readonly number[]) => (order: Order<"picture" | "storyboard">) => {
  const scene = (order.kind === "picture" ? order.about.slot : order.about)?.sceneNumber;
  return scene !== undefined && scenes.includes(scene);
};
