import { messageOf, type Result } from "../../../common/result.ts";
import { remembered } from "../../kit/remembered.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { answerTo, forgetOrders, newOrder } from "../create/orders.ts";
import { paintHeadshot } from "../create/paint-headshot.ts";
import { askForViews, type Face } from "../create/views.ts";

/** Faces that are on their way to actors who were stored without one. */
interface LateFace {
  order: string;
  /** What its views will be made from. */
  face: Omit<Face, "headshotPath">;
}

const lateFaces = remembered<Record<string, LateFace>>("qvtr_ordered_faces", {});
const awaited = new Set<string>();

/** Somebody who was stored without a face gets one while the user goes on. Answers why they don't. */
export function orderFace(actorId: string, prompt: string, face: LateFace["face"]): Promise<string | null> {
  const order = newOrder("headshot");
  lateFaces.write({ ...lateFaces.read(), [actorId]: { order, face } });
  return receiveFace(actorId, { order, face }, paintHeadshot(prompt, face.workingActorId, order));
}

/** The same for faces that were ordered before the window closed. */
export function awaitOrderedFaces(): void {
  for (const [actorId, late] of Object.entries(lateFaces.read())) {
    if (!awaited.has(late.order)) void receiveFace(actorId, late, answerTo(late.order));
  }
}

async function receiveFace(
  actorId: string,
  { order, face }: LateFace,
  coming: Promise<Result<{ imagePath: string }> | null>,
): Promise<string | null> {
  awaited.add(order);
  change(
    actorId,
    { isGeneratingHeadshot: true, generatingStatus: "Rendering headshot…" },
    "headshot generating",
  );
  const made = await coming.catch((error) => {
    console.error("[describe] background generation failed:", error);
    return { success: false as const, error: messageOf(error) };
  });
  const { [actorId]: _, ...others } = lateFaces.read();
  lateFaces.write(others);
  forgetOrders([order]);
  const idle = { isGeneratingHeadshot: false, generatingStatus: undefined };
  if (!made?.success) {
    change(actorId, idle, "headshot failed");
    return made?.error || "Image generation failed.";
  }
  const actor = useCastStore.getState().actors.find(({ id }) => id === actorId);
  // Deleted meanwhile, or given another face.
  if (!actor || actor.headshotPath) change(actorId, idle, "headshot not needed");
  else {
    const headshotPath = made.imagePath;
    change(actorId, { headshotPath, generatingStatus: "Generating reference images…" }, "headshot ready");
    await askForViews({ ...face, headshotPath });
  }
  return null;
}

function change(actorId: string, patch: Partial<Actor>, what: string): void {
  useCastStore.getState().updateActor(actorId, patch, what);
}
