import type { Failure } from "../../common/result.ts";

/** What comes into a film from outside lies in its folder. Whoever works without one yet reads what to do first. */
export function whyNotKept({ error, kind }: Failure, what: string): string | undefined {
  return kind === "no open film" ? `Save your project first: ${what} are kept with it.` : error;
}
