import { useEffect, useState } from "react";

/** Reads one kind of thing from the film's files: their pictures, lengths or sound patterns. */
export interface Reader<Value> {
  /** What was read before. */
  known(path: string): Value | undefined;
  /** Tells it as soon as it is known, and at once when it is; null when the file can't be read at the moment. The answer
   *  takes the wish back: what nobody waits for any more is not read. */
  ask(path: string, tell: (value: Value | null) => void): () => void;
}

interface Job {
  rank: number;
  run(): Promise<void>;
}

/** All readers share one queue, for decoding is heavy. What is read quickly comes first. */
const waiting: Job[] = [];
let isWorking = false;

/** A file may never load, and a long one takes its time. After so many milliseconds the next begins. */
const patience = 3000;

async function work(): Promise<void> {
  if (isWorking) return;
  isWorking = true;
  for (let job = mostUrgent(); job; job = mostUrgent()) {
    await Promise.race([job.run(), new Promise((resolve) => setTimeout(resolve, patience))]);
  }
  isWorking = false;
}

function mostUrgent(): Job | undefined {
  const rank = Math.min(...waiting.map((job) => job.rank));
  const at = waiting.findIndex((job) => job.rank === rank);
  return waiting.splice(at, 1)[0];
}

/** `keeps` is for how many files the answers stay in memory. */
export function createReader<Value>(
  read: (path: string) => Promise<Value>,
  { rank, keeps = Number.POSITIVE_INFINITY }: { rank: number; keeps?: number },
): Reader<Value> {
  const values = new Map<string, Value>();
  const asked = new Map<string, { job: Job; tells: Set<(value: Value | null) => void> }>();

  async function run(path: string): Promise<void> {
    const value = await read(path).catch((error) => {
      console.warn(`[media] ${path} could not be read:`, error);
      return null;
    });
    if (value !== null) values.set(path, value);
    for (const oldest of values.keys()) {
      if (values.size <= keeps) break;
      values.delete(oldest);
    }
    const { tells } = asked.get(path)!;
    asked.delete(path);
    for (const tell of tells) tell(value);
  }

  return {
    known: (path) => values.get(path),
    ask(path, tell) {
      const known = values.get(path);
      if (known !== undefined) {
        tell(known);
        return () => {};
      }
      let wish = asked.get(path);
      if (!wish) {
        wish = { job: { rank, run: () => run(path) }, tells: new Set() };
        asked.set(path, wish);
        waiting.push(wish.job);
        void work();
      }
      const { job, tells } = wish;
      // The same function may ask for two cards.
      const own = (value: Value | null) => tell(value);
      tells.add(own);
      return () => {
        tells.delete(own);
        const at = tells.size === 0 ? waiting.indexOf(job) : -1;
        if (at < 0) return;
        waiting.splice(at, 1);
        asked.delete(path);
      };
    },
  };
}

/** What a reader knows of a file, for something on the screen. It asks when that has been in sight for a moment: what
 *  only flies past is never read. Whoever comes back to the window may have plugged in a disk: then it asks again for what
 *  couldn't be read. */
export function useRead<Value>(
  reader: Reader<Value>,
  path: string | null | undefined,
  isSeen = true,
): Value | null | undefined {
  const [read, setRead] = useState<{ path: string; value: Value | null }>();
  useEffect(() => {
    if (!path || !isSeen) return;
    let takeBack = () => {};
    let rest: ReturnType<typeof setTimeout> | undefined;
    const stop = () => {
      clearTimeout(rest);
      takeBack();
    };
    const askSoon = () => {
      if (reader.known(path) !== undefined) return;
      stop();
      rest = setTimeout(() => {
        takeBack = reader.ask(path, (value) => setRead({ path, value }));
      }, 150);
    };
    askSoon();
    window.addEventListener("focus", askSoon);
    // Under X the page of a window that comes back has no focus before somebody presses in it.
    document.addEventListener("visibilitychange", askSoon);
    return () => {
      stop();
      window.removeEventListener("focus", askSoon);
      document.removeEventListener("visibilitychange", askSoon);
    };
  }, [reader, path, isSeen]);
  if (!path) return undefined;
  return reader.known(path) ?? (read?.path === path ? read.value : undefined);
}
