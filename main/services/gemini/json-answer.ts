/** The object or list that a language model was asked for. Valid JSON is taken exactly as it is; of anything else, what
 *  models put around it is left out and what they get wrong in it is mended. Undefined where there is none, or only the
 *  beginning of one. */
export function jsonIn(answer = ""): unknown {
  // What stands ahead of it and behind it may speak of [ANNA], too.
  const begun = answer.slice(Math.max(0, answer.search(/[{[]\s*["“{[]/)));
  const ends = [...begun.matchAll(/[}\]]/g)].slice(-20).reverse();
  const found = ends.map(({ index }) => begun.slice(0, index + 1));
  for (const text of [answer, ...found, ...found.map(mended)]) {
    try {
      const value: unknown = JSON.parse(text);
      if (typeof value === "object" && value !== null) return value;
    } catch {
      // The next one may be.
    }
  }
  return undefined;
}

/** Leaves out commas behind a last field, and writes line breaks and quotes within a text as JSON wants them. A quote ends
 *  its text only where JSON could go on behind it. */
function mended(json: string): string {
  const plain = json.includes('"') ? json : json.replace(/[“”]/g, '"');
  return plain.replace(textOrComma, (found) => {
    if (found === ",") return "";
    const text = found.slice(1, -1).replace(/\\["\\/bfnrtu]|\\?(.)/gs, (kept, letter?: string) => {
      return letter === undefined ? kept : JSON.stringify(letter).slice(1, -1);
    });
    return `"${text}"`;
  });
}

const textOrComma = /"(?:\\.|[^"\\]|"(?!\s*(?:[:}\]]|,\s*["{[\]}\d-]|$)))*"|,(?=\s*[}\]])/gs;
