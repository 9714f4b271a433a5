import type { Actor } from "./cast.ts";

/** How much of what a production wants of an actor is there. */
export interface ActorCompleteness {
  percentage: number;
  missing: string[];
  completed: string[];
}

export function completenessOf(actor: Actor | undefined): ActorCompleteness {
  if (!actor) return { percentage: 0, missing: [], completed: [] };
  const views = actor.referenceImages;
  const items: [label: string, isThere: unknown][] = [
    ["Front view", views?.front],
    ["3/4 view", views?.threeQuarter],
    ["Side view", views?.side],
    ["Back view", views?.back],
    ["Full body", views?.fullBody],
    ["Expression pack", views?.expressions?.length],
    ["Voice sample", actor.voiceSamplePath || actor.voiceId],
    ["Wardrobe", actor.wardrobes?.length],
  ];
  const completed = items.filter(([, isThere]) => isThere).map(([label]) => label);
  const missing = items.filter(([, isThere]) => !isThere).map(([label]) => label);
  return { percentage: Math.round((completed.length / items.length) * 100), missing, completed };
}
