import type { Studio } from "../studio.ts";

/** Whether stand-ins play the services. They know nothing of what was ordered from the real ones. */
export function isRehearsal({ env }: Pick<Studio, "env">): boolean {
  return env.IS_REHEARSAL === "1";
}
