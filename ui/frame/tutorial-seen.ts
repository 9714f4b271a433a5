import { writeLocal } from "../local-storage.ts";

const tutorialSeenKey = "qvtr_tutorial_seen_permanent";

/** Only on the very first start. */
export function shouldShowTutorialIntro(): boolean {
  try {
    return localStorage.getItem(tutorialSeenKey) === null;
  } catch {
    // Storage that can't be read would show it at every start.
    return false;
  }
}

export function markTutorialSeen(): void {
  writeLocal(tutorialSeenKey, "1");
}
