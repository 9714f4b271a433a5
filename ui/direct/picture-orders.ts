import type { StudioBridge } from "../../bridge/contracts.ts";
import type { PictureSlot } from "../../common/direct/picture-slot.ts";
import { newId } from "../../common/identifiers.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { type Failure, failure } from "../../common/result.ts";
import { accessToken } from "../access-token.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { tellUser } from "../kit/ask.tsx";
import { remembered } from "../kit/remembered.ts";
import { type PictureOrder, useDirectRunStore } from "../stores/direct-run.ts";
import { idOfFilmAt, ifSameProject, projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";
import { pictureIn, takeInPicture } from "./scene/take-in-picture.ts";

/** Pictures that are painted for scenes. Each is paid for, so it is ordered once and never lost: its slot waits for it
 *  whatever scene, room or film is looked at meanwhile, and also when the window is reloaded. */

type Painter =
  | "generateLocationReference"
  | "productionScreenTest"
  | "generateCharacterPortrait"
  | "composeOpeningFrame"
  | "regenerateStoryboardFrame"
  | "continuityGenerateBodyShot";

type Answer = { success: true; imagePath?: string; path?: string; bodyShot?: string } | Failure;

export type PaintedPicture = { success: true; path: string } | Failure;

/** The orders that a reloaded window goes on to wait for. */
const kept = remembered<PictureOrder[]>("qvtr:picture-orders", []);

/** Has a picture painted for the open film. It enters the scene by itself; why it did not come stands in its slot. While
 *  one is on its way to a slot, nothing else is ordered for it. */
export async function orderPicture<By extends Painter>(
  slot: PictureSlot,
  painter: By,
  request: Parameters<StudioBridge[By]>[0],
): Promise<PaintedPicture> {
  if (isOnItsWay(orderFor(slot))) return { success: false, error: "That picture is being painted already." };
  const projectPath = useProjectStore.getState().currentProject?.path ?? "";
  const order = { ...slot, painter, projectPath, id: newId("picture"), film: projectToken() };
  forgetProblem(slot);
  changeOrders((orders) => [...orders, order]);
  return arrival(order, async () => {
    if (!projectPath) throw new Error("Save your project first: its pictures are kept with it.");
    // It is painted in the user's name.
    await accessToken();
    return askPainter(order, request);
  });
}

/** How it stands with the picture of a slot. */
export function usePictureOrder(slot: PictureSlot): { isPainting: boolean; error?: string } {
  const film = useProjectStore((state) => state.currentProject?.id);
  const order = useDirectRunStore(({ pictureOrders }) => findOrder(pictureOrders, slot, film));
  return { isPainting: isOnItsWay(order), error: order?.error };
}

/** The slot has another picture now, or somebody has read why it has none. */
export function forgetProblem(slot: PictureSlot): void {
  const failed = orderFor(slot);
  if (failed?.error) changeOrders((orders) => orders.filter((order) => order !== failed));
}

/** Goes on to wait for what was ordered before the window was reloaded. */
export function followPictureOrders(): () => void {
  const known = useDirectRunStore.getState().pictureOrders.map(({ id }) => id);
  const earlier = kept
    .read()
    .filter(({ id }) => !known.includes(id))
    .map((order) => ({ ...order, film: idOfFilmAt(order.projectPath) }));
  changeOrders((orders) => [...orders, ...earlier]);
  for (const order of earlier) void arrival(order, () => earlierPicture(order));
  return onStudioEvent("system:did-wake", () =>
    changeOrders((orders) =>
      orders.map((order) => (order.shows === "opening frame" ? { ...order, isFree: true } : order)),
    ),
  );
}

async function earlierPicture(order: PictureOrder): Promise<Answer> {
  if (order.path) return { success: true, path: order.path };
  const answer = await askPainter(order, undefined, { isRepeat: true });
  if (answer.success || !answer.wasCutOff) return answer;
  return { ...answer, error: `${answer.error} If the picture was ordered, it comes by itself.` };
}

async function arrival(order: PictureOrder, painted: () => Promise<Answer>): Promise<PaintedPicture> {
  const answer = await painted().catch(failure);
  const path = answer.success && (answer.imagePath ?? answer.path ?? answer.bodyShot);
  if (path) {
    // The studio may end before that film is open again.
    changeOrders((orders) => orders.map((each) => (each.id === order.id ? { ...each, path } : each)));
    await inItsFilm(order.film, () => {
      takeInPicture(order, path);
      changeOrders((orders) => orders.filter(({ id }) => id !== order.id));
    });
    return { success: true, path };
  }
  const error = (!answer.success && answer.error) || "unknown error";
  console.error(failed[order.shows], error);
  changeOrders((orders) => orders.map((each) => (each.id === order.id ? { ...each, error } : each)));
  if (order.shows === "opening frame") {
    ifSameProject(order.film, () => void tellUser(`Opening frame generation failed: ${error}`));
  }
  return { success: false, error };
}

const failed: Record<PictureSlot["shows"], string> = {
  location: "[SceneDetailPanel] Location generation failed:",
  "opening frame": "[keyFrame] Generation failed:",
  look: "[SceneDetailPanel] Look generation failed:",
  "body shot": "[continuity] Body shot generation failed:",
};

function askPainter(
  { painter, projectPath, id, ...order }: PictureOrder,
  request: unknown,
  about: ProjectAddress = {},
): Promise<Answer> {
  const { sceneNumber, shows, characterId, actorId } = order;
  const slot = { sceneNumber, shows, characterId, actorId };
  const ask = bridge()![painter as Painter] as (request: unknown, about: ProjectAddress) => Promise<Answer>;
  return ask(request, { projectPath, order: id, slot, ...about });
}

/** A picture has come that an earlier run of the studio had ordered. It takes the place that waits for it, unless another
 *  one is there by now; tells whether it did. */
export function takeInLatePicture(slot: PictureSlot, path: string): boolean {
  forgetProblem(slot);
  if (!pictureIn(slot)) takeInPicture(slot, path);
  return pictureIn(slot) === path;
}

function changeOrders(change: (orders: PictureOrder[]) => PictureOrder[]): void {
  const pictureOrders = change(useDirectRunStore.getState().pictureOrders);
  useDirectRunStore.setState({ pictureOrders });
  kept.write(pictureOrders.filter(({ error }) => !error));
}

function isOnItsWay(order: PictureOrder | undefined): boolean {
  return order !== undefined && !order.error && !order.isFree;
}

function orderFor(slot: PictureSlot): PictureOrder | undefined {
  return findOrder(useDirectRunStore.getState().pictureOrders, slot, projectToken());
}

/** The last one counts: after a sleep there may be two. */
function findOrder(
  orders: PictureOrder[],
  slot: PictureSlot,
  film?: string | null,
): PictureOrder | undefined {
  return orders.findLast(
    (order) =>
      order.film === film &&
      order.sceneNumber === slot.sceneNumber &&
      order.shows === slot.shows &&
      order.characterId === slot.characterId &&
      order.actorId === slot.actorId,
  );
}
