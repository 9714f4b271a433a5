/*
 * Chooses the function that answers a text question and returns its result as a string. The
 * phrases are tried from top to bottom on instruction and last turn together, so a broad pattern
 * placed above a narrow one would take its questions. A PDF is dealt with before the phrases, and
 * a picture overrides the answer they find unless that is one of the briefs. Questions without a
 * known phrase are judged by their manner.
 */
import type { Sandbox } from "../service.ts";
import { chat } from "./assistant.ts";
import { planAudition } from "./audition.ts";
import { editBrief, frameBrief, placeBrief, sentences } from "./briefs.ts";
import {
  characterBible,
  headshotPrompt,
  inventCharacter,
  presenceIn,
  voicePrompt,
  wardrobeFor,
} from "./casting.ts";
import { describePictures } from "./describing.ts";
import { improvePrompt, userWords } from "./image-prompts.ts";
import { scoreBrief, withoutComposer } from "./music.ts";
import { textOfPdf } from "./pdf.ts";
import { planChunks, planSegments } from "./planning.ts";
import type { Question } from "./question.ts";
import { addScenes, enrichScript, writeScreenplay } from "./screenplay.ts";
import { directedFrame, frameAction, planFrames } from "./storyboard.ts";
import { expandStyle } from "./style.ts";

/**
 * A returned object becomes JSON in answerTo, so an answer need not serialize it itself.
 */
type Answer = (question: Question, sandbox: Sandbox) => string | object | Promise<string>;

/** Tells the studio's questions apart by phrases that belong to one of them alone. The first that fits answers. */
const answers: [words: RegExp, answer: Answer][] = [
  [/Reply with exactly one word: connected/, () => "connected"],
  [/REQUIRED SEGMENTS:/, planSegments],
  [/━━ (CAST \(Element Binding\)|NEGATIVE PROMPT BASE)/, planChunks],
  [/START masterPrompt WITH THIS EXACT TEXT/, planAudition],
  [/^\s*Chunk \d+ \([^)]*\):/m, planFrames],
  [/presentAtOpen/, presenceIn],
  [/^The chosen style: /m, expandStyle],
  [/Generate a random film character/, () => inventCharacter("")],
  [
    /Generate a film actor from this description: /,
    ({ said }) => inventCharacter(said.match(/description: "([\s\S]*)"/)?.[1] ?? said),
  ],
  [
    /Rewrite this into a vivid cinematic headshot prompt:/,
    ({ said }) => headshotPrompt(said.split("prompt:").slice(1).join("prompt:")),
  ],
  [
    /Rewrite this into an optimal ElevenLabs voice prompt:/,
    ({ said }) => voicePrompt(said.split("voice prompt:").slice(1).join("voice prompt:")),
  ],
  [/THEIR HOLLYWOOD DESCRIPTION:/, characterBible],
  [/Current project state:/, chat],
  [/NEW SCENES TO ADD:/, addScenes],
  [/(^|\n)(Write a|Rewrite this) screenplay: /, writeScreenplay],
  [/Global score style:/, scoreBrief],
  [/User prompt:/, withoutComposer],
  [/Production visual style: /, placeBrief],
  [/storyboard frame generator/, directedFrame],
  [
    /All faces clearly lit and visible/,
    (question) =>
      sentences(
        frameBrief(question).replace(/^Medium[^.]*\. /, ""),
        "Wide establishing shot. All faces clearly lit and visible.",
      ),
  ],
  [/INPUTS:\s*\{|production visual style|^(Character|Person) \d+( —|:) /im, frameBrief],
  [/Production style: [\s\S]*wardrobe|wardrobe[\s\S]*Production style: /i, wardrobeFor],
  [/\bimage 1\b|Enrich this base prompt/i, editBrief],
  [/Rewrite this storyboard frame/, ({ said }) => frameAction(said)],
];

/** These bring pictures along to write about something else. Every other question with a picture is about the picture. */
const briefs: Answer[] = [placeBrief, frameBrief, editBrief];

export async function answerTo(question: Question, sandbox: Sandbox): Promise<string> {
  const { text, pictures, documents, wantsJson } = question;
  // Only the first PDF is read, and the words sent along with it play no part.
  if (documents.length > 0) return textOfPdf(documents[0]!);
  const answer = answers.find(([words]) => words.test(text))?.[1];
  // Briefs are compared as functions, so a table entry has to hold the very function to count; an
  // arrow around it would not.
  if (pictures.length > 0 && !(answer && briefs.includes(answer))) return describePictures(question, sandbox);
  // byItsManner returns a function in every case, so there is always one to call. The await takes
  // plain values and promises alike.
  const given = await (answer ?? byItsManner(question))(question, sandbox);
  // Only answers found by manner are wrapped: with JSON wanted, "Understood." becomes
  // {"answer":"Understood."}. A string from the table goes out bare even then, so an entry whose
  // caller parses JSON must return an object or finished JSON.
  if (typeof given === "string") return wantsJson && !answer ? JSON.stringify({ answer: given }) : given;
  return JSON.stringify(given, null, 2);
}

/** Some questions have no phrase of their own, but a manner. */
function byItsManner({ text, system }: Question): Answer {
  // A whole script under a supervisor's instruction comes back richer.
  if (/fountain/i.test(system)) return ({ said }) => enrichScript(said);
  // The instruction is searched too, so naming an image model there is enough to get
  // improvePrompt.
  return /@image\d|text-to-image|image model/i.test(text) ? improvePrompt : plainAnswer;
}

/** Says back in a sentence what was asked for, so that whoever uses it can go on. */
function plainAnswer({ said }: Question): string {
  // The cut at 400 characters may fall inside a word. The fixed word stands in when nothing is
  // left to repeat.
  return sentences(userWords(said).slice(0, 400)) || "Understood.";
}
