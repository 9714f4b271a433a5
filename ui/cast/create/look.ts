import { createStore, type StoreApi } from "zustand/vanilla";
import { newId } from "../../../common/identifiers.ts";
import { receive } from "../../film/actor-orders.ts";
import { editedActor } from "./actor-form.ts";
import { giveFace } from "./coming.ts";
import type { Creation } from "./creation.ts";
import { type PaintedFace, paintFace } from "./paint-face.ts";

/** The face of an actor in the making. */
export interface Look {
  /** What lies over the form of a described actor at the moment. */
  step: "generating" | "result" | null;
  /** The last one that was made or chosen, also when a later try failed: it is paid for. */
  headshotPath: string | null;
  /** All that were made, the oldest first. */
  faces: string[];
  error: string | null;
  isAccepted: boolean;
  /** What the last one was painted from. */
  paintedFrom: string | null;
  /** The latest of each prompt. */
  byPrompt: Record<string, string | undefined>;
  /** The one that is on its way. */
  painting: Painting | null;
  /** Those that were ordered before it and aren't there yet either. */
  overtaken: Painting[];
}

interface Painting {
  prompt: string;
  order: string;
}

export function createLook(): StoreApi<Look> {
  return createStore<Look>(() => ({
    step: null,
    headshotPath: null,
    faces: [],
    error: null,
    isAccepted: false,
    paintedFrom: null,
    byPrompt: {},
    painting: null,
    overtaken: [],
  }));
}

/** All that are still to come. */
export function awaitedFaces({ painting, overtaken }: Look): Painting[] {
  return painting ? [...overtaken, painting] : overtaken;
}

/** Has a face painted for the actor in the making. */
export function paintLook(creation: Creation, prompt: string): Promise<void> {
  const painting = { prompt, order: newId("face") };
  creation.look.setState((now) => ({ error: null, painting, overtaken: awaitedFaces(now) }));
  const { id, headshotPath, isRealPerson } = editedActor(creation) ?? {};
  const person = isRealPerson && id ? { id, headshotPath } : undefined;
  const coming = paintFace(prompt, creation.workingActorId, painting.order, person);
  return receiveLook(creation, painting, coming);
}

/** Shows the face that was ordered, or why there is none. */
export async function receiveLook(
  { look, builder, method }: Creation,
  { order, prompt }: Painting,
  coming?: Promise<PaintedFace>,
): Promise<void> {
  const made = await receive(order, coming);
  const { painting, headshotPath, faces, byPrompt, overtaken } = look.getState();
  const isLatest = painting?.order === order;
  look.setState({ overtaken: overtaken.filter((each) => each.order !== order) });
  if (made.success) {
    const { imagePath } = made;
    look.setState({ faces: [...faces, imagePath], byPrompt: { ...byPrompt, [prompt]: imagePath } });
    if (isLatest || !headshotPath) {
      look.setState({ headshotPath: imagePath, paintedFrom: prompt, isAccepted: false });
    }
  }
  giveFace(order, made);
  if (!isLatest) return;
  const advice = method === "describe" ? "Try adjusting the description." : "Try Again to retry.";
  const error = made.success ? null : made.error || `Image generation failed. ${advice}`;
  // Whoever went back to the form finds it there. The builder shows it, wherever the user has gone.
  look.setState(({ step }) => ({ painting: null, error, step: step && "result" }));
  builder.setState({ step: "headshot" });
}
