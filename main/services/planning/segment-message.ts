import type { DialogueLine } from "../../../common/direct/dialogue.ts";
import { quotedLine, withSingleQuotes, wordsPerSecond } from "../../../common/spoken-lines.ts";
import { counted } from "../../../common/words.ts";
import { nobodyCast, type PlannedActor, type ScenePlanningInput } from "./planning-input.ts";
import { between, directionRows, numbered, shotRow } from "./scripted-shots.ts";
import { isAnimated, styleDeclaration, styleSettings, styleText, unsetStyle } from "./style.ts";

/** All that the segment planner is told about one scene. */
export function segmentMessage(input: ScenePlanningInput, count: number): string {
  const { styleContext: style = {}, locationContext, dialogueLines = [] } = input;
  const { actorsNeedingDetailedDescription: unseen = [] } = input;
  const exactly = `exactly ${counted(count, "segment")}`;
  const sections = [
    "Translate this screenplay scene into prompts for the video model.",
    `⚠️ REQUIRED SEGMENTS: ${count}\nOutput ${exactly}. Not one more, not one fewer.${roomForWords(input)}`,
    `MANDATORY STYLE RULE: every prompt must begin with this style declaration, word for word, as its very first sentence:\n${quotedLine(styleDeclaration(style))}`,
    `━━ SCENE ━━\n${input.sceneHeading}\n\n━━ SCRIPT ━━\n${withSingleQuotes(input.sceneText)}`,
    `━━ CAST ━━\n${input.actors?.map(castEntry).join("\n\n") || nobodyCast}`,
    styleSection(style),
    locationContext && `LOCATION DETAILS (from production notes):\n${locationContext}`,
    directorSection(input),
    shotSection(input),
    unseen.length > 0 &&
      `NO-REFERENCE ACTORS\nNo picture shows them to the video model. Describe them in full detail in every prompt in which they appear: ${unseen.join(", ")}`,
    dialogueLines.length > 0 && dialogueSection(dialogueLines),
    `Match the script. Be specific in every picture. Include the exact dialogue, each line with the one who says it. ${
      isAnimated(style)
        ? "Describe animated artwork, never photographed reality."
        : "Turn the style into concrete choices of light, camera and colour."
    } Output ${exactly}.`,
  ];
  return sections.filter(Boolean).join("\n\n");
}

function castEntry(actor: PlannedActor): string {
  const details = [
    ["Role", actor.roleDescription],
    ["Physical", actor.physicalDescription],
    ["Wardrobe", actor.wardrobeDescription],
    ["Actor style", actor.actorDescription],
    ["Influences", actor.influences],
  ];
  return [
    `CHARACTER: "${actor.characterName}" played by ${actor.actorName || "an unnamed actor"}`,
    ...details.flatMap(([label, text]) => (text ? `  ${label}: ${text}` : [])),
  ].join("\n");
}

function styleSection(style: NonNullable<ScenePlanningInput["styleContext"]>): string {
  const text = styleText(style);
  const settings = styleSettings(style);
  return [
    "━━ STYLE ━━",
    isAnimated(style) &&
      `THIS FILM IS ANIMATED. Any live-action treatment is forbidden: no photography, no real actors, no real places. Every prompt must begin with "ANIMATED — " and the style: ${text}`,
    `Visual style (MUST be the FIRST thing in every prompt you write): ${text}`,
    ...settings,
    text === unsetStyle &&
      settings.length === 0 &&
      "Nobody has chosen a look yet: use naturalistic cinematic filmmaking.",
  ]
    .filter(Boolean)
    .join("\n");
}

/** What is too long for a clip would be cut off at its end. */
function roomForWords({ segmentSeconds, scriptShots = [] }: ScenePlanningInput): string {
  if (!segmentSeconds || scriptShots.length > 0) return "";
  const words = Math.floor(segmentSeconds * wordsPerSecond);
  return `\nEach lasts ${segmentSeconds} seconds, in which ${words} words can be said. A longer line goes on in the next segment.`;
}

function dialogueSection(lines: DialogueLine[]): string {
  const rows = lines.map(
    ({ characterName, text, isVoiceOver }) =>
      `  ${characterName}${isVoiceOver ? " (V.O.)" : ""}: ${quotedLine(text)}`,
  );
  return [
    "━━ DIALOGUE ━━",
    "Who says what. This is more reliable than the script text above.",
    ...rows,
    ...(lines.some(({ isVoiceOver }) => isVoiceOver)
      ? ["A line marked (V.O.) is only heard: nobody in the picture says it."]
      : []),
  ].join("\n");
}

function directorSection({ previousTakeNotes, previousTakeRating, directorNotes }: ScenePlanningInput) {
  if (!previousTakeNotes && !directorNotes) return "";
  const previous = previousTakeRating
    ? `The previous take was rated ${previousTakeRating.toUpperCase()}. The director's note on it:`
    : "Direction of the previous take:";
  return [
    "━━ DIRECTOR ━━",
    previousTakeNotes && `${previous} ${quotedLine(previousTakeNotes)}`,
    directorNotes && `Direction for this take: ${quotedLine(directorNotes)}`,
  ]
    .filter(Boolean)
    .join("\n");
}

function shotSection({
  scriptShots: shots = [],
  scriptDirections = [],
  shotDescriptions,
}: ScenePlanningInput) {
  if (shots.length > 0) {
    return [
      "━━ SCRIPT SHOTS — YOUR PRIMARY SEGMENTATION INSTRUCTIONS ━━",
      `Write exactly as many segments as there are shots here, ${shots.length}, with one shot in each. Do not combine, split, add or reorder them.`,
      ...shots.flatMap((shot, i) => [
        ...directionRows(
          between(scriptDirections, shots[i - 1]?.blockIndex, shot.blockIndex),
          `shot ${i + 1}`,
        ),
        shotRow(shot, i + 1),
      ]),
      ...directionRows(between(scriptDirections, shots.at(-1)!.blockIndex), "last shot"),
    ].join("\n");
  }
  if (shotDescriptions?.length) {
    return `USER'S SHOT LIST (use these as segment guide):\n${numbered(shotDescriptions)}`;
  }
  return (
    scriptDirections.length > 0 &&
    `DIRECTOR'S NOTES FROM SCRIPT:\n${scriptDirections.map(({ text }) => quotedLine(text)).join("\n")}`
  );
}
