import { sentences } from "./briefs.ts";
import type { Question } from "./question.ts";

/** A better prompt from the user's rough words, which stand last in the instruction. */
export function improvePrompt({ said }: Question): string {
  const wish = userWords(said);
  const labels = [...said.matchAll(/(@image\d+): ([^,.\n"]+)/g)];
  if (labels.length > 0) {
    const uses = [...new Map(labels.map(([, image, label]) => [image!, label!.trim().toLowerCase()]))];
    return sentences(
      `Medium shot at eye level: ${wish}`,
      ...uses.map(([image, label]) => `Take the ${label} from ${image}`),
      "Soft side light models the faces, the camera keeps a little distance and leaves room on the right",
    );
  }
  if (/@image1/.test(said) && !/no reference images provided/.test(said)) {
    return sentences(
      `Take @image1 and change it: ${wish}`,
      "The subject of @image1 stays in the same position and at the same size",
      "Light and shadow follow the new surroundings, with soft side light and fine 35mm grain",
    );
  }
  return `${wish.replace(/[.\s]+$/, "")}, weathered textures, low side light with long shadows, layered background in haze, muted teal and ochre palette, 1970s colour negative film stock, sharp focus, fine grain`;
}

/** Callers put the user's words at the end: in quotes, or after a label. */
export function userWords(text: string): string {
  const rows = text
    .trim()
    .split("\n")
    .filter((row) => row.trim() && !/@image1.*(attached|reference)/i.test(row));
  const last = rows.at(-1) ?? "";
  const labelled = [...rows]
    .reverse()
    .find((row) => /(description|input|idea|request|wants?|prompt)[^:\n]{0,30}:\s*\S/i.test(row));
  const words = labelled ? labelled.slice(labelled.indexOf(":") + 1) : last;
  return words.trim().replace(/^["“]|["”]$/g, "");
}
