import type { Page } from "puppeteer-core";
import type { ScriptElement } from "../../common/screenplay/document.ts";
import { elementsToDocument } from "../../common/screenplay/elements.ts";
import type { Benchmark } from "../bench.ts";
import { typeInto } from "../keystrokes.ts";
import { openPage } from "../open-page.ts";

export const typing: Benchmark = {
  name: "A keystroke to its paint in a 120-page script, against the bare editor framework",
  async run() {
    const { page, close } = await openPage("ui/write/page/page-alone.html");
    try {
      await page.waitForFunction(() => window.pageAlone);
      const script = elementsToDocument(featureScript());
      const ours: number[] = [];
      const headings: number[] = [];
      const bare: number[] = [];
      // In turn, and the best of each: a busy moment of the machine must not count for one of them only.
      for (let round = 0; round < 4; round++) {
        // The same lines for both: one that grows from round to round takes ever longer.
        await page.evaluate((script) => window.pageAlone.show(script), script);
        ours.push(await typeInTheMiddle(page));
        headings.push(await typeInTheMiddle(page, "scene-heading"));
        await page.evaluate((script) => window.pageAlone.showBareEditor(script), script);
        bare.push(await typeInTheMiddle(page));
        await page.evaluate(() => window.pageAlone.endBareEditor());
      }
      const [own, heading, framework] = [ours, headings, bare].map((times) => Math.min(...times));
      const times = (time: number) => `${(time / framework!).toFixed(1)}× (${time.toFixed(1)} ms`;
      return `${times(own!)} to ${framework!.toFixed(1)} ms), in a heading ${times(heading!)})`;
    } finally {
      await close();
    }
  },
};

/** In a long line, or in one of the kind. */
async function typeInTheMiddle(page: Page, kind?: string): Promise<number> {
  const line = await page.evaluateHandle((kind) => {
    const lines = [...document.querySelectorAll("[contenteditable=true] > :not([contenteditable])")];
    const isMeant = ({ classList, textContent }: Element) =>
      kind ? classList.contains(kind) : textContent.length > 70;
    const found = lines.slice(lines.length / 2).find(isMeant) as HTMLElement;
    found.scrollIntoView({ block: "center" });
    return found;
  }, kind);
  return typeInto(page, line);
}

/** Some 120 pages. */
function featureScript(): ScriptElement[] {
  const action = "Rain on the window. She turns the key once, twice, and listens to the lock give way.";
  const line = "I said about midnight, and I meant it the way people mean things when they are lying.";
  const script: ScriptElement[] = [];
  for (let scene = 0; scene < 120; scene++) {
    script.push({ type: "scene-heading", text: `INT. HARBOUR OFFICE ${scene % 20} - NIGHT` });
    for (let exchange = 0; exchange < 5; exchange++) {
      script.push({ type: "action", text: action });
      script.push(
        { type: "character", text: exchange % 2 ? "NORA" : "SAM" },
        { type: "dialogue", text: line },
      );
      script.push({ type: "character", text: "HALE" }, { type: "parenthetical", text: "quietly" });
      script.push({ type: "dialogue", text: "Don't." });
    }
  }
  return script;
}
