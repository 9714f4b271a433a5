import { diceOf } from "../media/dice.ts";
import { sentences } from "./briefs.ts";
import { after, type Question } from "./question.ts";

const shots = [
  "Wide establishing shot with tiny figures",
  "Over-the-shoulder shot",
  "Low-angle medium shot",
  "Tight close-up",
  "Silhouette against the window",
  "Two-shot with a soft background",
  "Point-of-view shot",
  "Reaction close-up",
];

/** One frame for each chunk of the plan, no two of them framed alike. */
export function planFrames({ text }: Question): object {
  const chunks = [...text.matchAll(/^\s*Chunk (\d+) \([^)]*\): ?(.*)$/gm)];
  const people = [...text.matchAll(/^Person \d+[^:\n]*: (.*)$/gm)].map((match) => match[1]!);
  const direction = text.match(/new direction[^"]*"([^"]+)"/i)?.[1] ?? "";
  const first = diceOf(text).whole(0, shots.length - 1);
  return {
    frames: chunks.map(([, , seen], i) => ({
      index: i,
      scriptBeat: seen?.split(" / ")[0]?.trim() || `Moment ${i + 1} of the scene.`,
      description: sentences(
        shots[(first + i) % shots.length]!,
        seen ?? "",
        people.length > 0 ? `In frame: ${people.slice(0, 2).join(" and ")}` : "",
        direction,
        "Soft directional light, faces clearly readable",
      ),
    })),
  };
}

/** A frame as the director's note wants it, with those who are in it. */
export function directedFrame({ text }: Question): string {
  const note = text.match(/director's note[^"]*"([^"]+)"/i)?.[1] ?? "";
  const people = [...text.matchAll(/^Person \d+[^:\n]*: .*$/gm)].map(([person]) => person);
  const place = after(text, "Location: ").replace(/^Scene -?\d+$/, "");
  return sentences(note, ...people, place && `In ${place}`, "Soft light from one side");
}

/** Camera, action and position in two sentences. The look is settled elsewhere. */
export function frameAction(said: string): string {
  const [description = "", note = ""] = said.split("Director's note:");
  const told = description
    .trim()
    .split(/(?<=[.!?])\s+/)
    .slice(0, 2)
    .join(" ");
  return note.trim() ? sentences(note, told.split(/(?<=[.!?])\s+/)[0] ?? "") : told;
}
