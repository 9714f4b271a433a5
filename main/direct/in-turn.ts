import { takeTurns } from "../../common/take-turns.ts";
import type { Studio } from "../studio.ts";

/** Prepares one scene after another. Two at once would pay twice for the same faces, and paint in each other's look. */
export function inTurn<Answer>(studio: Studio, prepare: () => Promise<Answer>): Promise<Answer> {
  const turn = turns.get(studio) ?? takeTurns();
  turns.set(studio, turn);
  return turn(prepare);
}

const turns = new WeakMap<Studio, ReturnType<typeof takeTurns>>();
