import { diceOf } from "../media/dice.ts";
import { weatherIn } from "../media/weather.ts";
import { after, type Question, valueAfter } from "./question.ts";

/** An image prompt for an empty place. */
export function placeBrief({ text }: Question): string {
  const called = after(text, "Scene: ");
  const heading = /\b(INT|EXT)\b/.test(called)
    ? called
    : (text.match(/\b(?:INT|EXT)\b[^\n\]]{3,80}/)?.[0] ?? called);
  const wanted = after(text, "Director's location description: ");
  const weather = weatherIn(text.split("Script action: ")[1] ?? "");
  const style = after(text, "Production visual style: ").slice(0, 160);
  return sentences(
    `${heading}${weather ? `, ${weather}` : ""}`,
    wanted || "The place as the script leaves it",
    "Wide establishing angle, deep focus, worn surfaces, every lamp in its place",
    style,
    "Empty location, no people, no characters, no human figures",
  );
}

/** An image prompt for people in a place, from whatever the caller tells of them. */
export function frameBrief({ text }: Question): string {
  const inputs = jsonAfter(text, "INPUTS:");
  const shot = text.match(/(?:scripted|first|director's) (?:first )?(?:shot|note)[^"]{0,120}"([^"]+)"/i)?.[1];
  const note = String(inputs.directors_note ?? "").replace(/^\(none.*/, "") || shot || "";
  const people = (String(inputs.characters ?? "") || rowsOfPeople(text))
    .replace(/^- /gm, "")
    .split("\n")
    .filter(Boolean);
  const place =
    String(inputs.location ?? "") ||
    valueAfter(text, "LOCATION:") ||
    after(text, "SCENE: ") ||
    after(text, "Location: ");
  const style = String(inputs.production_style ?? "") || valueAfter(text, "PRODUCTION VISUAL STYLE:");
  const framing =
    /group|knees up/i.test(text) && !note
      ? "Medium-wide group shot"
      : diceOf(place).pick(["Wide shot, off-centre", "Full shot", "Medium shot, off-centre, shallow focus"]);
  return sentences(
    note || framing,
    place.replace(/^As shown in the reference image — /, "In "),
    ...people,
    valueAfter(text, "ACTOR:"),
    after(text, "Wardrobe: ") && `Wearing ${after(text, "Wardrobe: ")}`,
    "Soft light from one side falls on the faces, the place opens up behind them",
    style.slice(0, 200),
  );
}

/** An establishing shot of a place, which an editing model knows as image 1. */
export function editBrief({ text }: Question): string {
  const quoted = [...text.matchAll(/"([^"]{6,})"/g)].map((match) => match[1]!.slice(0, 200));
  return sentences(
    /\bimage 1\b/i.test(text)
      ? "New wide establishing shot of the same environment as Image 1 from a fresh camera angle"
      : "Wide establishing shot",
    ...quoted.slice(0, 3),
    "Same light, palette and atmosphere, no people unless naturally present, 35 mm anamorphic, heavy grain",
  );
}

function rowsOfPeople(text: string): string {
  return (
    text.match(/^(- the character in Image|Character \d+ — |Person \d+[^:\n]*: |- .*; wearing ).*$/gm) ?? []
  ).join("\n");
}

function jsonAfter(text: string, label: string): Record<string, unknown> {
  const at = text.indexOf(label);
  const written = at < 0 ? "" : (text.slice(at + label.length).match(/\{.*\}/s)?.[0] ?? "");
  try {
    return JSON.parse(written);
  } catch {
    return {};
  }
}

export function sentences(...parts: string[]): string {
  return parts
    .map((part) => part.replace(/\s+/g, " ").trim())
    .filter(Boolean)
    .map((part) => part.charAt(0).toUpperCase() + part.slice(1))
    .map((part) => (/[.!?"”]$/.test(part) ? part : `${part}.`))
    .join(" ");
}
