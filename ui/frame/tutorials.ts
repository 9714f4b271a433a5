import { readLocal, writeLocal } from "../local-storage.ts";

export const tutorials = [
  {
    id: "the-basics",
    title: "The Basics",
    description:
      "A quick intro to Quillo Zurere — write a script, build your cast, and shoot your first AI take.",
  },
  {
    id: "the-pickup-shot",
    title: "The Pickup Shot",
    description:
      "How to use a pickup shot to patch continuity, cover cuts, and add coverage without reshooting the whole scene.",
  },
] as const;

const tutorialSeenKey = "qvtr_tutorial_seen_permanent";

/** Only on the very first start. */
export function shouldShowTutorialIntro(): boolean {
  return readLocal(tutorialSeenKey) === null;
}

export function markTutorialSeen(): void {
  writeLocal(tutorialSeenKey, "1");
}
