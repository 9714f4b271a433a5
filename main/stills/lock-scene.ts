import fs from "node:fs";
import path from "node:path";
import type { SceneLockRequest } from "../../bridge/contracts/stills.ts";
import { sceneKey } from "../../common/continuity.ts";
import { wholeSceneNumber } from "../../common/path-segments.ts";
import { writeJsonAtomic } from "../storage/json-file.ts";
import type { Studio } from "../studio.ts";

/** Notes in the film that a scene's look is settled. The scene's own record says so to the rest of the studio. */
export function lockScene(studio: Studio, film: string, request: SceneLockRequest): void {
  const { sceneNumber, locationDescription, characters } = request;
  if (!Array.isArray(characters)) throw new Error("The scene to lock came without its characters");
  const folder = path.join(film, "continuity", sceneKey(wholeSceneNumber(sceneNumber)));
  fs.mkdirSync(folder, { recursive: true });
  const lockedAt = new Date(studio.clock.now()).toISOString();
  writeJsonAtomic(path.join(folder, "lock.json"), {
    locked: true,
    lockedAt,
    sceneNumber,
    locationDescription,
    characters,
  });
  console.log(`[continuity] ✓ Scene ${sceneNumber} locked — ${characters.length} character(s)`);
}
