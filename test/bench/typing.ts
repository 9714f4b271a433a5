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
      const bare: number[] = [];
      // In turn, and the best of each: a busy moment of the machine must not count for one of them only.
      for (let round = 0; round < 4; round++) {
        // The same lines for both: one that grows from round to round takes ever longer.
        await page.evaluate((script) => window.pageAlone.show(script), script);
        ours.push(await typeInTheMiddle(page));
        await page.evaluate((script) => window.pageAlone.showBareEditor(script), script);
        bare.push(await typeInTheMiddle(page));
        await page.evaluate(() => window.pageAlone.endBareEditor());
      }
      const [own, framework] = [Math.min(...ours), Math.min(...bare)];
      return `${(own / framework).toFixed(1)}× (${own.toFixed(1)} ms to ${framework.toFixed(1)} ms)`;
    } finally {
      await close();
    }
  },
};

async function typeInTheMiddle(page: Page): Promise<number> {
  const line = await page.evaluateHandle(() => {
    const lines = [...document.querySelectorAll("[contenteditable=true] > :not([contenteditable])")];
    const long = lines.slice(lines.length / 2).find((line) => line.textContent.length > 70) as HTMLElement;
    long.scrollIntoView({ block: "center" });
    return long;
  });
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
