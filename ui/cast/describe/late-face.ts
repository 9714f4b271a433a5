import { newId } from "../../../common/identifiers.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { openOrders, receive } from "../create/orders.ts";
import { type PaintedFace, paintHeadshot } from "../create/paint-headshot.ts";
import { askForViews, type Face } from "../create/views.ts";

/** What the views of a face are made from. */
type Traits = Omit<Face, "headshotPath">;

const awaited = new Set<string>();

/** Somebody who was stored without a face gets one while the user goes on. Answers why they don't. */
export function orderFace(actorId: string, prompt: string, traits: Traits): Promise<string | null> {
  const order = newId("headshot");
  const painted = paintHeadshot(prompt, traits.workingActorId, order, { actorId, ...traits });
  return receiveFace(actorId, order, traits, painted);
}

/** The same for faces that were ordered before the window closed. */
export async function awaitOrderedFaces(): Promise<void> {
  for (const { id, about } of await openOrders("face")) {
    const { actorId, actorDescription = "", workingActorId = "" } = about;
    if (!actorId || awaited.has(id)) continue;
    void receiveFace(actorId, id, { actorDescription, workingActorId });
  }
}

async function receiveFace(
  actorId: string,
  order: string,
  traits: Traits,
  coming?: Promise<PaintedFace>,
): Promise<string | null> {
  awaited.add(order);
  change(
    actorId,
    { isGeneratingHeadshot: true, generatingStatus: "Rendering headshot…" },
    "headshot generating",
  );
  const made = await receive(order, coming);
  const idle = { isGeneratingHeadshot: false, generatingStatus: undefined };
  if (!made.success) {
    console.error("[describe] background generation failed:", made.error);
    change(actorId, idle, "headshot failed");
    return made.error || "Image generation failed.";
  }
  const actor = useCastStore.getState().actors.find(({ id }) => id === actorId);
  // Deleted meanwhile, or given another face.
  if (!actor || actor.headshotPath) change(actorId, idle, "headshot not needed");
  else {
    const headshotPath = made.imagePath;
    change(actorId, { headshotPath, generatingStatus: "Generating reference images…" }, "headshot ready");
    await askForViews({ ...traits, headshotPath });
  }
  return null;
}

function change(actorId: string, patch: Partial<Actor>, what: string): void {
  useCastStore.getState().updateActor(actorId, patch, what);
}
