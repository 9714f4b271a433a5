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

/** A field of an answer that ought to be a list of records. Some models give that list alone, others put one around the
 *  whole answer. */
export function listIn(answer: unknown, field: string): Record<string, unknown>[] {
  const list: unknown = Array.isArray(answer)
    ? answer.flatMap((item) => Object(item)[field] ?? item)
    : Object(answer)[field];
  return Array.isArray(list) ? list.map(Object) : [];
}

/** A field of an answer that ought to be text. Several sentences may come as a list. */
export function textIn(answer: unknown, field: string): string {
  const [record] = [answer].flat();
  const texts: unknown[] = [Object(record)[field]].flat();
  return texts
    .filter((text) => typeof text === "string")
    .join(" ")
    .trim();
}

/** A field of an answer that ought to be a number: "8s" and "8 seconds" are 8. */
export function numberIn(answer: unknown, field: string): number | undefined {
  const number = /\d+(?:\.\d+)?/.exec(String(Object(answer)[field]))?.[0];
  return number === undefined ? undefined : Number(number);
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
