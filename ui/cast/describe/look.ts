import { createStore, type StoreApi } from "zustand/vanilla";
import { receive } from "../create/orders.ts";
import type { PaintedFace } from "../create/paint-headshot.ts";

/** The face of a described actor. */
export interface Look {
  /** What lies over the form at the moment. */
  step: "generating" | "result" | null;
  /** The last one that was made or chosen, also when a later try failed: it is paid for. */
  headshotPath: string | null;
  /** All that were made, the oldest first. */
  faces?: string[];
  error: string | null;
  isAccepted: boolean;
  /** The order of the face that is on its way. */
  order: string | null;
}

export function createLook(): StoreApi<Look> {
  return createStore<Look>(() => ({
    step: null,
    headshotPath: null,
    error: null,
    isAccepted: false,
    order: null,
  }));
}

/** Shows the face that was ordered, or why there is none. */
export async function receiveLook(
  look: StoreApi<Look>,
  order: string,
  coming?: Promise<PaintedFace>,
): Promise<void> {
  const made = await receive(order, coming);
  if (made.success) {
    const headshotPath = made.imagePath;
    look.setState((now) => ({ headshotPath, faces: [...facesIn(now), headshotPath], isAccepted: false }));
  } else look.setState({ error: made.error || "Image generation failed. Try adjusting the description." });
  // Whoever went back to the form finds it there.
  look.setState(({ step }) => ({ step: step && "result", order: null }));
}

/** An older studio remembered the last one only. */
export function facesIn({ faces, headshotPath }: Look): string[] {
  return faces ?? (headshotPath ? [headshotPath] : []);
}
