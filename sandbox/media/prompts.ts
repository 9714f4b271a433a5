import type { Contents } from "./album.ts";
import { type Camera, cameraOf } from "./camera.ts";
import { firstNamed } from "./first-named.ts";
import { inTheirOwn, type Look, lookFrom, personCalled } from "./looks.ts";
import type { Pose } from "./people.ts";
import type { Place } from "./places.ts";

/** What a prompt asks to see. */
export interface View extends Camera {
  /** What the picture is of, in the prompt's own words. */
  subject: string;
  pose: Pose;
  /** A portrait before a plain wall. */
  studio: boolean;
  /** Eight views of one person on white. */
  sheet: boolean;
  /** The references are photos of one person, however different they look. */
  photosOfOne: boolean;
}

export function readPrompt(prompt: string): View {
  const subject = subjectOf(prompt);
  const nobody = /\bno (people|humans?|characters|one)\b|empty (location|place|set)|without people/i.test(
    subject,
  );
  const studio =
    /headshot|casting|neutral gr[ea]y|plain background|studio (backdrop|background|lighting)|white background|character basis|(?<!first |second |face )(reference|character) (sheet|image)|reference of this/i.test(
      subject,
    );
  const side = /side[- ]profile|in profile|90 degrees/i.test(subject)
    ? 1
    : /three-quarter|3\/4|¾|45 degrees/i.test(subject)
      ? 0.42
      : 0;
  return {
    subject,
    ...cameraOf(subject),
    ...(nobody && { framing: "place" }),
    pose: {
      ...(side && { turn: side }),
      ...(/from behind|back view/i.test(subject) && { fromBehind: true }),
      ...(/smil|laugh|grin/i.test(subject) && { smile: true }),
    },
    studio,
    sheet: /(reference|character) sheet/i.test(subject) && /panels|grid/i.test(subject),
    photosOfOne: /\breference photos\b/i.test(subject),
  };
}

/** Leaves out the sentences in front that only say which reference is which. */
function subjectOf(prompt: string): string {
  const text = prompt.replace(/^(?:\s*[@[]*image ?\d+\]? (?:is|defines)\b[^.\n]*\.)+/i, "").trim();
  return (text || prompt).replace(/\s+/g, " ");
}

/** Those whom the words describe. Who is described alike in the next picture is the same person there. */
export function peopleIn(subject: string, seed: number): Look[] {
  const named = faceless(subject);
  if (named.length > 0) return named;
  const described = subject.split(/\b(?:Character|Person) \d+\b/i).slice(1);
  if (described.length > 0) {
    return inTheirOwn(
      described.map((words) => {
        const [who = ""] = words.replace(/^[\s:—–-]+/, "").split(/[,.;]/);
        return /^\p{Lu}[\p{Lu}\d .'’-]+$/u.test(who) ? personCalled(who, words) : lookFrom(words, who);
      }),
    );
  }
  return person.test(subject) ? [lookFrom(subject, seed)] : [];
}

/** People whom the words call by name, because there is no picture of them: "NORA (a person): waits; wearing a coat." */
export function faceless(subject: string): Look[] {
  const told = subject.matchAll(
    /(?<=^|[.;\n]\s*)((?:\p{Lu}\p{L}{1,2}\. )?\p{Lu}[\p{L}\d '’-]{0,40}?) \(([^)]+)\): ([^.]*)/gu,
  );
  return inTheirOwn(Array.from(told, ([, name, looks, does]) => personCalled(name!, `${looks}; ${does}`)));
}

const person =
  /\b(wom[ae]n|m[ae]n|girls?|boys?|s?he|they|people|person|character|actor|actress|face|headshot|portrait|subject is|detective|keeper|soldier|driver|doctor|king|queen|figure|years? old)\b/i;

/** The heading of a scene says best where it plays. */
export function placeOf(subject: string, seed: number): Place {
  return { words: subject.match(/\b(INT|EXT)\b[^\n]{0,120}/)?.[0] ?? subject.slice(0, 600), seed };
}

export type Role = "person" | "place" | "style" | "opening";

/** What each of these references is for. A prompt speaks of them as "Image 2 is a Face Reference", "the coat of
 *  @image2" or "[Image2] defines…"; where it says nothing, a headshot gives its person, a portrait wants a face and
 *  every other picture a place. */
export function rolesOf(prompt: string, view: View, references: Contents[]): Role[] {
  const wantsFaces = view.studio || /(this exact|this|same) person/i.test(prompt);
  return references.map(({ place }, i) => {
    if (view.sheet) return "person";
    const said = firstNamed(saidOf(prompt, i + 1), roles)?.kind.role;
    return said ?? (wantsFaces || place === "studio" ? "person" : "place");
  });
}

function saidOf(prompt: string, number: number): string {
  const pieces = prompt.split(/[@[]*image ?(\d+)\b\]?/i);
  const at = pieces.indexOf(String(number));
  if (at < 0) return "";
  const [before = "", after = ""] = [pieces[at - 1], pieces[at + 1]];
  const explained = after.match(/^\s*(?:is|defines|[:(—–-])[^.;\n]*/i)?.[0];
  return explained ?? before.split(/[.;,\n]/).at(-1) ?? "";
}

/** What the text tells of "Image 2" or "@Element2", up to where it turns to another. In "Image 3: pours tea for Image 2;
 *  wearing a green coat" it doesn't. */
export function wordsAbout(text: string, tag: "Image" | "Element", number: number): string {
  const end = tag === "Image" && /\bImage \d+:/.test(text) ? "(?=:)" : "\\b";
  const pieces = text.split(new RegExp(`@?${tag} ?(\\d+)${end}`, "i"));
  return pieces.filter((_, i) => i > 0 && i % 2 === 0 && Number(pieces[i - 1]) === number).join(" ");
}

const roles: { words: RegExp; role: Role }[] = [
  { words: /(opening|last|key) frame/i, role: "opening" },
  { words: /style|look\b|grade|palette|mood/i, role: "style" },
  { words: /face|person|character|actor|identity|headshot|wardrobe|hair/i, role: "person" },
  { words: /location|place|environment|setting|plate|frame|background|scene/i, role: "place" },
];
