import { readLocal, writeLocal } from "../local-storage.ts";

const tutorialSeenKey = "qvtr_tutorial_seen_permanent";

/** Only on the very first start. */
export function shouldShowTutorialIntro(): boolean {
  return readLocal(tutorialSeenKey) === null;
}

export function markTutorialSeen(): void {
  writeLocal(tutorialSeenKey, "1");
}
