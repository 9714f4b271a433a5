import type { Transition, TransitionType } from "./timeline.ts";

/** One thing that comes over another evenly, from nothing to all of it. */
export interface Blend {
  under: Layer;
  over: Layer;
  /** Seconds from the beginning of the clip. */
  from: number;
  to: number;
}

/** The clip itself, what was seen right before it, or a plain colour. */
type Layer = "clip" | "before" | "black" | "white";

const layers: Record<TransitionType, [under: Layer, over: Layer][]> = {
  cross_dissolve: [["before", "clip"]],
  fade_black: [["black", "clip"]],
  fade_white: [["white", "clip"]],
  dip_white: [
    ["before", "white"],
    ["white", "clip"],
  ],
};

/** A transition, step by step. */
export function blendsOf({ type, duration }: Transition): Blend[] {
  const steps = layers[type];
  const each = duration / steps.length;
  return steps.map(([under, over], step) => ({ under, over, from: step * each, to: (step + 1) * each }));
}

/** What is seen so many seconds after the clip began, and which share of what comes over. Nothing after the last step. */
export function blendAt(transition: Transition, seconds: number): (Blend & { share: number }) | undefined {
  const blend = blendsOf(transition).find(({ to }) => seconds < to);
  return blend && { ...blend, share: (seconds - blend.from) / (blend.to - blend.from) };
}
