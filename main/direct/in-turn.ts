import type { Studio } from "../studio.ts";

/** Prepares one scene after another. Two at once would pay twice for the same faces, and paint in each other's look. */
export function inTurn<Answer>(studio: Studio, prepare: () => Promise<Answer>): Promise<Answer> {
  const turn = (turns.get(studio) ?? Promise.resolve()).then(prepare);
  const ended = turn.then(
    () => {},
    () => {},
  );
  turns.set(studio, ended);
  return turn;
}

const turns = new WeakMap<Studio, Promise<void>>();
