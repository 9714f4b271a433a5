import path from "node:path";
import type { BodyShotRequest } from "../../bridge/contracts/stills.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { wholeSceneNumber } from "../../common/path-segments.ts";
import { slugifyName } from "../../common/slugs.ts";
import { isOnDisk } from "../media/media-files.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { sceneFolders } from "../storage/pictures/picture-files.ts";
import type { Studio } from "../studio.ts";
import { makeStill, painters } from "./make-still.ts";
import { isDrawn } from "./prompt-rules.ts";
import { readProductionLook } from "./style-bible.ts";

/** Paints a member of the cast from head to toe as they look in a scene. Each shot has a file of its own: the last one
 *  may be accepted, and filmed from. */
export async function generateBodyShot(
  studio: Studio,
  film: string,
  request: BodyShotRequest,
): Promise<string> {
  const { actorId, actorName, sceneNumber, headshotPath } = request;
  const look = readProductionLook(studio, film);
  const folder = sceneFolders(studio, film, wholeSceneNumber(sceneNumber)).media("Wardrobe");
  const slug = slugifyName(actorName, actorId);
  return generateBodyShotImage(studio, {
    ...request,
    headshotPath: isOnDisk(headshotPath) ? headshotPath : null,
    expandedStyleDescription:
      look?.expandedDescription ||
      look?.directingStyle ||
      look?.styleDescription ||
      "cinematic film production",
    isDrawn: isDrawn(film, look),
    outputPath: path.join(folder, `${slug}_${uniqueTime(studio.clock.now())}.jpg`),
  });
}

interface BodyShotOrder extends Omit<BodyShotRequest, "actorId" | "sceneNumber"> {
  expandedStyleDescription: string;
  isDrawn: boolean;
  outputPath: string;
}

function generateBodyShotImage(studio: Studio, order: BodyShotOrder): Promise<string> {
  const { actorName, characterName, wardrobeDescription, headshotPath, outputPath } = order;
  const host = connectModelHost(studio);
  console.log(`[continuity] Generating body shot: ${characterName} (${actorName})`);
  console.log(`[continuity] Wardrobe: ${wardrobeDescription || "(none)"}`);
  if (!isOnDisk(headshotPath)) console.warn("[continuity] No face to go by — painting from words alone");
  return makeStill(host, {
    tag: "continuity",
    painter: painters.seedream,
    prompt: promptFor(order),
    references: isOnDisk(headshotPath)
      ? [
          {
            path: headshotPath,
            label: "Face Reference",
            instruction:
              "preserve this person's exact facial structure, skin tone, features and bone structure",
          },
        ]
      : [],
    withoutReference: "paint",
    imageSize: "portrait_16_9",
    file: outputPath,
    aspect: "9:16",
    noImage: `[continuity] Flux 2 Pro Edit returned no image for body shot (${characterName})`,
  });
}

function promptFor(order: BodyShotOrder): string {
  const { actorName, characterName, physicalDescription, wardrobeDescription, locationDescription } = order;
  return [
    "A full-body character reference image for a film production.",
    [
      `CHARACTER: ${actorName} as ${characterName}`,
      `PHYSICAL: ${physicalDescription ?? ""}`,
      `WARDROBE: ${wardrobeDescription || "No specific wardrobe — use contextually appropriate clothing"}`,
      `LOCATION CONTEXT: ${locationDescription || "Neutral atmospheric background"}`,
      `VISUAL STYLE: ${order.expandedStyleDescription}`,
    ].join("\n"),
    [
      "REQUIREMENTS:",
      "- The complete outfit from head to toe: this is a wardrobe reference sheet.",
      "- The face is visible and matches the physical description.",
      "- A slight three-quarter angle that shows the front and the side of the outfit.",
      "- A natural, relaxed standing pose.",
      "- An atmospheric background in the film's world, consistent with the location.",
      order.isDrawn
        ? "- Drawn fully in the film's animation style, not a filtered photograph."
        : "- The film's grade and atmosphere.",
      "- The image serves as the face and wardrobe continuity anchor for video generation.",
    ].join("\n"),
  ].join("\n\n");
}
