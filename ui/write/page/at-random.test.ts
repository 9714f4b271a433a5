import { undoDepth } from "prosemirror-history";
import { expect, it, vi } from "vitest";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { type Dice, diceOf } from "../../../sandbox/media/dice.ts";
import { setElementType } from "./element-commands.ts";
import { type Copied, linesFromElsewhere, openPageInMemory } from "./page-in-memory.ts";
import { pageHeadings } from "./schema.ts";

/** Writes at random, and looks after each step whether anything was lost. `PAGES=5000` writes many pages, and `SEED=7` the
 *  one again that went wrong. */
const first = Number(process.env.SEED ?? 1);
const pages = Number(process.env.PAGES ?? (process.env.SEED ? 1 : 40));

it("keeps every word and every scene, whatever is done on the page", () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const now = vi.spyOn(Date, "now");
  for (let seed = first; seed < first + pages; seed++) {
    const writer = new Writer(seed);
    for (let step = 0; step < 60; step++) {
      // Steps that follow each other quickly are one to undo.
      now.mockReturnValue(1e9 + step * 1000);
      writer.goOn();
    }
  }
});

class Writer {
  readonly seed: number;
  readonly page = openPageInMemory(
    { type: "scene-heading", text: "INT. HALL - DAY" },
    { type: "action", text: "Dust." },
    { type: "scene-heading", text: "EXT. QUAY" },
    { type: "character", text: "NORA" },
    { type: "dialogue", text: "Go." },
    { type: "scene-heading", text: "i/e. barn" },
  );
  readonly dice: Dice;
  readonly story: string[] = [];
  clipboard: Copied = linesFromElsewhere("He waits.", "He doesn't.");
  written = 0;
  /** The page after each step that can be undone. */
  states = [this.page.lines()];
  /** What each scene was called last. */
  names = new Map(this.headings().map(({ number, text }) => [number, text]));
  copied = new Set<string>();

  constructor(seed: number) {
    this.seed = seed;
    this.dice = diceOf(seed);
  }

  goOn(): void {
    const { page, story } = this;
    const depth = undoDepth(page.state);
    story.push(`\n${page.lines().join(" | ")}`);
    if (depth > 0 && this.dice.chance(0.1)) {
      this.undo();
    } else {
      const anchor = this.somewhere();
      page.select(anchor, this.dice.chance(0.3) ? this.somewhere() : anchor);
      const name = this.dice.pick(Object.keys(this.steps) as (keyof Writer["steps"])[]);
      story.push(`${name} at ${page.state.selection.anchor}-${page.state.selection.head}`);
      const expected = this.steps[name]();
      page.pause();
      if (expected !== this.letters()) this.fail(`These letters should be there: ${expected}`);
      if (undoDepth(page.state) > depth + 1 && !/^(?:type|backspace)$/.test(name)) {
        this.fail("It takes more than one step to undo.");
      }
      this.lookAtScenes();
    }
    this.states.length = undoDepth(page.state);
    this.states.push(page.lines());
  }

  undo(): void {
    const { page, states } = this;
    this.story.push("undo");
    const done = page.lines();
    page.undo();
    page.pause();
    for (const { number, text } of this.headings()) this.names.set(number, text);
    // Some steps are several to undo, and nobody has seen the page between them.
    const before = states[undoDepth(page.state)];
    const now = page.lines();
    // An empty heading that was written on has a number since.
    const isSame = now.length === before?.length && before.every((line, index) => now[index]!.endsWith(line));
    if (before && !isSame) this.fail(`Before the step that was undone it was\n${before.join("\n")}`);
    if (this.dice.chance(0.5)) {
      page.redo();
      page.pause();
      if (page.lines().join() !== done.join())
        this.fail(`Before it was undone and redone it was\n${done.join("\n")}`);
    }
  }

  /** What one can do where the cursor stands. Each tells the letters that should be there then. */
  steps = {
    type: () => {
      const word = this.newWord();
      const text = this.dice.pick([word, word.toUpperCase(), `${word}. `, this.newHeading()]);
      const expected = this.lettersWith(text);
      this.page.type(text);
      return expected;
    },
    enter: () => this.press("Enter"),
    delete: () => this.press("Delete"),
    backspace: () => {
      for (let times = this.dice.whole(0, 20); times > 0; times--) {
        const expected = this.press("Backspace");
        if (expected !== this.letters()) return expected;
      }
      return this.press("Backspace");
    },
    copy: () => {
      this.clipboard = this.page.copy();
      return this.letters();
    },
    cut: () => {
      const expected = this.lettersWith("");
      this.clipboard = this.page.cut();
      return expected;
    },
    paste: () => {
      const expected = this.lettersWith(this.clipboard.text);
      this.page.paste(this.clipboard);
      return expected;
    },
    pasteFromElsewhere: () => {
      const lines = [this.newWord(), this.newWord()].slice(this.dice.whole(0, 1));
      const expected = this.lettersWith(lines.join(" "));
      this.page.paste(linesFromElsewhere(...lines));
      return expected;
    },
    drop: () => {
      const { from, to } = this.page.state.selection;
      const at = this.somewhere();
      const sorted = () => [...this.letters()].sort().join("");
      const before = sorted();
      if (at < from || at > to) this.page.drop(at);
      return before === sorted() ? this.letters() : before;
    },
    changeType: () => {
      const type = this.dice.pick<ElementType>(["scene-heading", "action", "character", "dialogue"]);
      this.page.run(setElementType(type));
      // Whoever writes on in what is no heading any more may make another one of it.
      const numbers = this.headings().map(({ number }) => number);
      for (const number of this.names.keys()) if (!numbers.includes(number)) this.names.delete(number);
      return this.letters();
    },
  };

  press(key: "Enter" | "Backspace" | "Delete"): string {
    const { empty, $from, from } = this.page.state.selection;
    const at = { Enter: from, Backspace: from - 1, Delete: from }[key];
    const isInLine = key !== "Enter" && at >= $from.start() && at < $from.end();
    const expected = empty && isInLine ? this.lettersWith("", at, at + 1) : this.lettersWith("");
    this.page.press(key);
    return expected;
  }

  lookAtScenes(): void {
    const { names, copied, page } = this;
    const headings = this.headings();
    const numbers = new Set(headings.map(({ number }) => number));
    // Its number, the button beside it, and the one behind its words.
    const drawn = headings.flatMap(({ pos, text }) => [pos, pos, pos + 1 + text.length]);
    if (String(drawn.sort(byPlace)) !== String(page.drawings().sort(byPlace))) {
      this.fail("A heading lacks its number or a button.");
    }
    for (const { number, text } of headings) {
      const name = names.get(number);
      if (name === text) continue;
      const lost = [...names].find(([scene, name]) => name === text && !numbers.has(scene));
      if (lost && isWhole(text) && !copied.has(text)) {
        this.fail(`${text} was scene ${lost[0]}, and is ${number} now.`);
      }
      if (!name || !isWhole(name) || copied.has(name) || !text.trim() || text.includes(name)) continue;
      if (page.lines().some((line) => line.includes(name))) {
        this.fail(`${text} has the number ${number} of ${name}.`);
      }
    }
    for (const { number, text } of headings) {
      names.set(number, text);
      // Of two scenes with one name nobody could tell which is which.
      const places = [this.clipboard.text, ...page.lines()].join("\n").toLowerCase();
      if (places.split(text.trim().toLowerCase()).length > 2) copied.add(text);
    }
  }

  headings() {
    return pageHeadings(this.page.state.doc);
  }

  /** All letters on the page, with a text in the place of what is selected. */
  lettersWith(text: string, from = this.page.state.selection.from, to = this.page.state.selection.to) {
    const { doc } = this.page.state;
    return lettersOf(doc.textBetween(0, from) + text + doc.textBetween(to, doc.content.size));
  }

  letters(): string {
    return lettersOf(this.page.state.doc.textContent);
  }

  /** At the ends of lines more often than in their middle. */
  somewhere(): number {
    const places: [start: number, end: number][] = [];
    this.page.state.doc.forEach(({ content }, pos) => {
      places.push([pos + 1, pos + 1 + content.size]);
    });
    const [start, end] = this.dice.pick(places);
    return this.dice.pick([start, start, end, this.dice.whole(start, end)]);
  }

  newWord(): string {
    this.written += 1;
    return `w${[...String(this.written)].map((digit) => "abcdefghij"[Number(digit)]).join("")}q`;
  }

  /** Small and large letters tell them apart, so that none can be put together from pieces of others. */
  newHeading(): string {
    const word = this.newWord();
    const start = [..."int/ext"].map((letter, at) =>
      this.written & (1 << at) ? letter.toUpperCase() : letter,
    );
    return `${start.join("")}. ${word}`;
  }

  fail(what: string): never {
    const story = this.story.slice(-12).join("\n");
    return expect.fail(`${what}\nSEED=${this.seed}\n${story}\n\n${this.page.lines().join("\n")}`);
  }
}

function byPlace(one: number, other: number): number {
  return one - other;
}

/** Of a few letters that are left nobody could tell whose they were. */
function isWhole(heading: string): boolean {
  return /^(?:INT|EXT|I\/E|INT\/EXT)\. \S{4}/i.test(heading);
}

/** The page puts in full stops and takes out parentheses. */
function lettersOf(text: string): string {
  return text.replaceAll(/[^\p{L}]/gu, "").toLowerCase();
}
