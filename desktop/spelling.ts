import path from "node:path";
import { Worker } from "node:worker_threads";

/** Looks words up in the English dictionary and in the user's own. */
export interface Spelling {
  /** What a misspelled word may have been meant to be; null when it is spelled well. */
  check(word: string): Promise<string[] | null>;
  add(word: string): void;
}

export type SpellingTask = { id: number; check: string } | { add: string };
export interface SpellingAnswer {
  id: number;
  suggestions: string[] | null;
}

/** Reading the dictionary takes half a second: another thread does it, when the first word is asked for. */
export function openSpelling(folder: string): Spelling {
  let worker: Worker | undefined;
  let lastId = 0;
  const waiting = new Map<number, (suggestions: string[] | null) => void>();

  function give(task: SpellingTask): void {
    worker ??= start();
    worker.postMessage(task);
  }

  function start(): Worker {
    const started = new Worker(new URL("./spelling-worker.ts", import.meta.url), {
      workerData: path.join(folder, "dictionary.txt"),
    });
    started.unref();
    started.on("message", ({ id, suggestions }: SpellingAnswer) => {
      waiting.get(id)?.(suggestions);
      waiting.delete(id);
    });
    started.on("error", (error) => {
      console.error("[spelling]", error.message);
      worker = undefined;
      for (const answer of waiting.values()) answer(null);
      waiting.clear();
    });
    return started;
  }

  return {
    check(word) {
      const id = ++lastId;
      return new Promise((resolve) => {
        waiting.set(id, resolve);
        give({ id, check: word });
      });
    },
    add: (word) => give({ add: word }),
  };
}
