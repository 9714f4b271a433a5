import type { StoryboardRequest } from "../../bridge/contracts/stills.ts";
import type { LongFormPlan } from "../../common/plans.ts";
import { messageOf } from "../../common/result.ts";
import { askText, demandJson } from "../services/gemini/ask.ts";
import { googleAiKey } from "../services/gemini/client.ts";
import { listIn, textIn } from "../services/gemini/json-answer.ts";
import type { Studio } from "../studio.ts";
import { peopleInWords } from "./frame-cast.ts";
import { noRealNames, toldStyle } from "./prompt-rules.ts";

/** What the frames of a storyboard show, in words. */

export interface PlannedFrame {
  /** From 0, as the parts of the plan. */
  index: number;
  scriptBeat: string;
  description: string;
}

/** One frame for each part of the plan. Those that the answer lacks are worded from the plan. */
export async function describeFrames(
  studio: Studio,
  request: StoryboardRequest,
  { chunks }: LongFormPlan,
): Promise<PlannedFrame[]> {
  const prompt = framesQuestion(request, chunks);
  const config = { temperature: 0.4, responseMimeType: "application/json" };
  const answer = await askText(studio, { prompt, config });
  const frames = answer ? listIn(demandJson(answer), "frames") : [];
  return chunks.map(({ shots }, index) => {
    const frame = frames.find((frame) => Number(frame.index) === index);
    return {
      index,
      scriptBeat: textIn(frame, "scriptBeat") || shots[0]?.description || `Scene moment ${index + 1}`,
      description: textIn(frame, "description") || plainDescription(request),
    };
  });
}

function plainDescription(request: StoryboardRequest): string {
  const { styleDescription, locationDescription, sceneHeading, actors = [] } = request;
  const parts = [
    styleDescription || "Cinematic film",
    locationDescription || sceneHeading,
    peopleInWords(actors).replaceAll("\n", "; "),
    "Wide establishing shot",
    "All faces clearly lit",
  ];
  return `${parts.filter(Boolean).join(". ")}.`;
}

function framesQuestion(request: StoryboardRequest, chunks: LongFormPlan["chunks"]): string {
  const { newDirection, previousFrameDescs = [], styleDescription, notes, actors = [] } = request;
  const previous = previousFrameDescs.map(
    ({ scriptBeat, description }, i) => `Frame ${i}: ${scriptBeat} — ${description.slice(0, 120)}`,
  );
  const plan = chunks.map(({ totalDuration, shots }, i) => {
    return `Chunk ${i} (${totalDuration}s): ${shots.map(({ description }) => description).join(" / ")}`;
  });
  const sections = [
    `You are a cinematographer and storyboard artist. You have a plan of ${chunks.length} chunks and the full script. Write exactly ${chunks.length} frames, one per chunk, indexed 0 to ${chunks.length - 1}; never merge frames and never write fewer.`,
    "These are movie frames, not casting photos or portraits.",
    [
      "FOR EACH FRAME:",
      "- Choose a specific cinematic shot type: extreme close-up, over-the-shoulder, low-angle hero shot, wide establishing with tiny figures, dutch angle, point of view, reaction shot, silhouette, two-shot with a soft background, cutaway to an object or detail.",
      "- Characters are free to turn away from the camera.",
      "- Name the emotional beat, the lighting and the physical action.",
      "- Compose each frame differently from its neighbours.",
      "- Show at least one recognisable actor face per frame.",
      "- Your choices serve the production style first, then the location and mood, then the director's notes. Never contradict the production brief.",
      `- ${noRealNames}`,
    ].join("\n"),
    newDirection &&
      `NEW DIRECTION, which overrides everything before it: "${newDirection}"\nThe previous frames, as context:\n${previous.join("\n") || "(none)"}`,
    `PRODUCTION STYLE:\n${toldStyle(styleDescription || "Cinematic film")}`,
    `DIRECTOR'S OVERALL NOTE:\n${notes || "Standard scene"}`,
    `LOCATION:\n${request.locationDescription || request.sceneHeading}`,
    peopleInWords(actors),
    `SCRIPT:\n${request.scriptContent || "(no script provided)"}`,
    `CHUNK PLAN:\n${plan.join("\n")}`,
    `Answer with JSON only: { "frames": [{ "index": 0, "scriptBeat": "one sentence of what happens at that moment", "description": "the shot" }] }`,
  ];
  return sections.filter(Boolean).join("\n\n");
}

/** The frame as camera, action and position alone: the reference picture settles the look. Where nobody can be asked,
 *  the description does. */
export async function actionIn(studio: Studio, description: string, note?: string): Promise<string> {
  if (!googleAiKey(studio.env)) return description;
  try {
    const action = await askText(studio, {
      system:
        "Rewrite this storyboard frame for a painter who already has the reference image: style, world and lighting are set by it. Say only the camera angle and the subject's action and position, and be specific about motion. At most two sentences, no style.",
      prompt: note ? `${description}\nDirector's note: ${note}` : description,
      config: { temperature: 0.3 },
    });
    return action || description;
  } catch (error) {
    console.warn("[storyboard] The frame keeps its planned words:", messageOf(error));
    return description;
  }
}
