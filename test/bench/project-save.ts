/*
 * Measures for how long saving a large film keeps the event loop from doing anything else. The
 * film is saved and opened once, then saved fifteen times with a new first heading each time.
 * `longestHold` watches each of these saves, and the median and the worst are reported.
 */
import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import { projectHandlers } from "../../main/storage/project-handlers.ts";
import type { Benchmark } from "../bench.ts";
import { createTestStudio } from "../fake-desktop.ts";
import { featureFilm } from "../feature-film.ts";

/** A film is opened and its writer types on; each save brings a changed script and the rest as it was. */
export const projectSave: Benchmark = {
  name: "Saving a feature film (120 scenes, 2,000 takes), the event loop held",
  async run() {
    const studio = createTestStudio();
    const {
      "project:saveAs": saveAs,
      "project:openByPath": open,
      "project:save": save,
    } = projectHandlers(studio);
    const film = featureFilm();
    studio.desktop.answers.push(`${studio.folders.home}/Film.qvtr`);
    await saveAs(film);
    await pause();
    await open(undefined);

    const holds: number[] = [];
    for (let typed = 1; typed <= 15; typed++) {
      await pause();
      // A minute passes on the studio's own clock without any waiting.
      studio.clock.advance(60_000);
      const record = { ...film, screenplay: withHeading(film.screenplay!, `INT. PIER ${typed} - DAY`) };
      // Started right before the save, so that the work `save` does before its first await counts
      // and the pause doesn't.
      const hold = longestHold();
      const answer = await save(record, studio.page());
      holds.push(await hold());
      // A save that failed early would otherwise pass for a quick one.
      if (!answer.success) throw new Error(answer.error);
    }
    studio.remove();
    // Index 7 is the middle of the 15 sorted values.
    const [median, longest] = [holds.toSorted((a, b) => a - b)[7]!, Math.max(...holds)];
    return `${median.toFixed(0)} ms, at most ${longest.toFixed(0)} ms`;
  },
};

const pause = () => new Promise((resolve) => setTimeout(resolve, 150));

/** Watches the event loop until the answer is called, which gives the longest time in which nothing else could
 *  run. */
function longestHold(): () => Promise<number> {
  let [longest, last, isOver] = [0, performance.now(), false];
  const tick = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (!isOver) setImmediate(tick);
  };
  setImmediate(tick);
  return async () => {
    // The tick already waiting runs before this goes on, so the last stretch is measured too.
    // After that `isOver` ends the chain, which would otherwise keep the process busy.
    await new Promise(setImmediate);
    isOver = true;
    return longest;
  };
}

/**
 * Copies what it changes and leaves `film` as it was, so all other blocks stay the same objects
 * from save to save.
 */
function withHeading(screenplay: ScreenplayDocument, text: string): ScreenplayDocument {
  const [first, ...rest] = screenplay.content;
  return { ...screenplay, content: [{ ...first!, content: [{ type: "text", text }] }, ...rest] };
}
