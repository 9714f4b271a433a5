/*
 * Times `deriveScenes` on the same script in two cases: when the names passed as known lack the
 * latest character, and when they include it. Each round adds one more character and measures both
 * cases, and the best times are compared.
 */
import type { CharacterRecord } from "../../common/production.ts";
import type { ScriptBlock } from "../../common/screenplay/blocks.ts";
import { deriveScenes } from "../../common/screenplay/breakdown.ts";
import type { Benchmark } from "../bench.ts";

/** It should stay under 2×. */
export const newRole: Benchmark = {
  name: "Who is in 200 scenes when somebody new has come into a film of 40 roles, against when nobody has",
  async run() {
    // Every fourth role gets a prefix: the list starts with YOUNG NORA A, SAM B, IDA C.
    const names = Array.from({ length: 40 }, (_, i) => `${i % 4 ? "" : "YOUNG "}${name(i)}`);
    const script = scenesWith(names);
    const times: number[][] = [[], []];
    for (let round = 0; round < 20; round++) {
      // The copy has to be made before the push. Both cases get the same characters, newcomer
      // included, and differ only in `names`.
      const before = [...names];
      // The new name extends one of the usual form, as NORA A HALE does NORA A. The script was
      // built earlier and doesn't change.
      names.push(`${name(round)} HALE`);
      for (const [i, known] of [before, names].entries()) {
        const characters = names.map((name) => ({ id: name, name }) as CharacterRecord);
        const begun = performance.now();
        deriveScenes(script, { scenes: [], characters, script, names: known });
        times[i]!.push(performance.now() - begun);
      }
    }
    const [fresh, same] = times.map((each) => Math.min(...each));
    return `${(fresh! / same!).toFixed(1)}× (${fresh!.toFixed(1)} ms to ${same!.toFixed(1)} ms)`;
  },
};

const name = (i: number) =>
  `${["NORA", "SAM", "IDA", "TOM", "EVE"][i % 5]} ${String.fromCharCode(65 + (i % 26))}`;

function scenesWith(names: string[]): ScriptBlock[] {
  return Array.from({ length: 200 }, (_, i) => i + 1).flatMap((sceneNumber) => {
    const line = { sceneNumber, pos: 0 };
    const action = Array.from({ length: 8 }, (_, i): ScriptBlock => {
      // Eight neighbours in the list, going round at its end: scene 39 names role 39 and then
      // roles 0 to 6.
      const name = names[(sceneNumber + i) % names.length]!;
      return {
        ...line,
        type: "action",
        text: `${name} turns key ${i} of ${sceneNumber}, and listens to the lock.`,
      };
    });
    return [{ ...line, type: "scene_heading", text: `INT. OFFICE ${sceneNumber} - NIGHT` }, ...action];
  });
}
