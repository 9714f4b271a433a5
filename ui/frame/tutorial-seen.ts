import { remembered } from "../kit/remembered.ts";

const seen = remembered("qvtr_tutorial_seen_permanent", "");

/** Until the first offer of a tutorial, or until one was opened. */
export function shouldShowTutorialIntro(): boolean {
  return seen.read() === "";
}

export function markTutorialSeen(): void {
  seen.write("1");
}
