import type { AuditionPlanRequest } from "../../../bridge/contracts/cast.ts";
import { descriptionInstead, knownOf } from "../../../common/cast/appearance.ts";
import type { AuditionPlan } from "../../../common/plans.ts";
import { messageOf } from "../../../common/result.ts";
import { quotedLine } from "../../../common/spoken-lines.ts";
import { undescribedVoice } from "../../../common/voices.ts";
import { oneLine } from "../../../common/words.ts";
import { askJson } from "../../services/gemini/ask.ts";
import { listIn, numberIn, textIn } from "../../services/gemini/json-answer.ts";
import type { Studio } from "../../studio.ts";
import { auditionCue, shortenShot } from "./cues.ts";
import { klingAuditionPrompt } from "./prompt-engineer.ts";
import { type AuditionRoom, auditionRoom } from "./room.ts";

/** Plans how actors play a scene's lines on an audition tape. Never fails: without a usable answer of the language model
 *  the lines are simply spoken. */
export async function buildAuditionPlan(
  studio: Studio,
  request: AuditionPlanRequest,
  totalDuration: number,
): Promise<AuditionPlan> {
  const room = auditionRoom(request.actors.length);
  const limit = totalDuration <= 10 ? 800 : 500;
  const started = studio.clock.now();
  try {
    console.log(`${tag} Building Kling plan via Gemini…`);
    const answer = await askJson(studio, {
      prompt: planMessage(request, room, totalDuration, limit),
      system: klingAuditionPrompt,
      config: { temperature: 0.65 },
    });
    const masterPrompt = textIn(answer, "masterPrompt");
    const shots = listIn(answer, "shots");
    if (!masterPrompt || shots.length === 0) throw new Error("Invalid plan structure from Gemini");
    const plan: AuditionPlan = {
      masterPrompt: withOpening(masterPrompt, room.opening),
      shots: shots.map((shot) => ({
        ...shot,
        prompt: shortenShot(textIn(shot, "prompt"), limit),
        duration: Math.min(15, Math.max(2, numberIn(shot, "duration") || 5)),
      })),
      totalDuration,
    };
    logPlan(plan, studio.clock.now() - started);
    return plan;
  } catch (error) {
    console.error(`${tag} Gemini failed: ${messageOf(error)}`);
    return plainPlan(request, room, totalDuration);
  }
}

const tag = "[audition-prompt]";

function planMessage(
  { actors, dialogueLines = [], directorNotes }: AuditionPlanRequest,
  { opening, closing }: AuditionRoom,
  seconds: number,
  limit: number,
): string {
  const split = ` Split ~${Math.ceil((seconds * 55) / 100)}s / ${Math.floor((seconds * 45) / 100)}s.`;
  const shots = seconds <= 10 ? 1 : 2;
  const many = actors.length > 2 ? actors.length : "Two";
  return [
    `Shots: ${shots}. Total duration: ${seconds}s.${shots === 2 ? split : ""} Max ${limit} characters per shot.`,
    `START masterPrompt WITH THIS EXACT TEXT — copy it verbatim, do not paraphrase or shorten:
"${opening}"
Then append @Element physical descriptions. End with: '${closing}'`,
    `SCENE TONE: ${directorNotes || `${many} people in an intense, charged conversation.`}`,
    ["ACTORS:", ...actors.map((actor, index) => `@Element${index + 1} ${factsOf(actor)}`)].join("\n"),
    `ACTING NOTES (embed as physical actions between dialogue lines):
- Characters react physically to what the other one says.
- One brief action per exchange: a look, a pause, a gesture, leaning in.
- Performances are real and grounded, not theatrical.`,
    "The dialogue lines below are FINAL. Use them word for word: no change, no shortening, no paraphrase, no addition. " +
      "They are exactly what the actors will speak.",
    [
      "DIALOGUE (use verbatim, embed acting beats between lines):",
      ...dialogueLines.map(({ characterName, text }) => {
        const element = elementOf(characterName, actors);
        return `${characterName}${element && ` (${element})`}: ${quotedLine(text)}`;
      }),
      ...(dialogueLines.length === 0 ? ["(no dialogue — physical/action scene)"] : []),
    ].join("\n"),
  ].join("\n\n");
}

type Actor = AuditionPlanRequest["actors"][number];

/** `(NORA): female, 34yo, Irish, black curly hair, pale skin, grey eyes, slim build, voice: low and hoarse` */
function factsOf(described: Actor): string {
  const actor = knownOf(described);
  const hair = [actor.hairColor, actor.hairStyle].filter(Boolean).join(" ");
  const voice = oneLine(actor.voiceDescription ?? "");
  const facts = [
    actor.gender,
    actor.age && `${actor.age}yo`,
    actor.ethnicity,
    hair && `${hair} hair`,
    actor.skinTone && `${actor.skinTone} skin`,
    actor.eyeColor && `${actor.eyeColor} eyes`,
    actor.build && `${actor.build} build`,
    descriptionInstead(actor, actor.actorDescription),
    voice && voice !== undescribedVoice && `voice: ${voice}`,
  ];
  return `(${actor.characterName}): ${facts.filter(Boolean).join(", ")}`;
}

/** The actors of a request are its elements, in their order. */
function elementOf(characterName: string, actors: Actor[]): string {
  const known = (name: string) => name.trim().toUpperCase();
  const place = actors.findIndex((actor) => known(actor.characterName) === known(characterName));
  return place < 0 ? "" : `@Element${place + 1}`;
}

/** Puts the room back that the model was told to begin with, before what it says about the actors. */
function withOpening(masterPrompt: string, opening: string): string {
  if (masterPrompt.startsWith(opening.slice(0, 40))) return masterPrompt;
  const people = masterPrompt.search(/@Element|\bactor\b/i);
  return people > 0 ? `${opening} ${masterPrompt.slice(people)}` : opening;
}

function plainPlan(
  { actors, dialogueLines = [] }: AuditionPlanRequest,
  { plainPrompt, plainShot }: AuditionRoom,
  totalDuration: number,
): AuditionPlan {
  const lines = dialogueLines.map(({ characterName, text }) =>
    auditionCue(elementOf(characterName, actors) || characterName, text),
  );
  const prompt = shortenShot([plainShot, ...lines].join(" "), 800);
  return { masterPrompt: plainPrompt, shots: [{ prompt, duration: totalDuration }], totalDuration };
}

function logPlan({ masterPrompt, shots }: AuditionPlan, ms: number): void {
  console.log(`${tag} ${shots.length} shot(s) in ${(ms / 1000).toFixed(1)}s: ${masterPrompt.slice(0, 100)}`);
  for (const { duration, prompt } of shots) console.log(`${tag}   ${duration}s: ${prompt.slice(0, 80)}`);
}
