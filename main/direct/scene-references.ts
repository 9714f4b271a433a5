import { type CastElement, castElements } from "./cast-elements.ts";
import type { Run } from "./engine.ts";
import { type FirstFrame, findFirstFrame } from "./first-frame.ts";
import type { ReadyScene } from "./prepare-scene.ts";
import { factsOf, rememberLearned } from "./scene-facts.ts";
import { findPlace, type SentPicture } from "./scene-place.ts";

/** The pictures that Kling films a scene from. */
export interface SceneReferences extends FirstFrame {
  /** Prompts call the n-th "@Element<n>". */
  cast: CastElement[];
  locationPlate: SentPicture | null;
  /** The place in words; empty when nobody could say. */
  locationDescription: string;
  /** The user chose a picture of the place, which goes before the heading. */
  isLocationChosen: boolean;
}

/** Gathers a scene's pictures: those that the user chose, else those of earlier takes, else new ones. What can't be had is
 *  done without, and the take's warnings say so. */
export async function gatherReferences(run: Run, scene: ReadyScene): Promise<SceneReferences> {
  console.log("[director/kling] Resolving scene assets (Resolution Cascade)…");
  const facts = factsOf(run, scene.look);
  const place = await findPlace(facts);
  const cast = await castElements(facts, place, scene.cast);
  const firstFrame = await findFirstFrame(facts, place, scene.cast, cast);
  rememberLearned(facts);

  const references = {
    ...firstFrame,
    cast,
    locationPlate: place.plate,
    locationDescription: place.description,
    isLocationChosen: place.isChosen,
  };
  logReferences(references);
  if (run.studio.env.QVTR_CASCADE_DRYRUN === "1") {
    throw new Error(
      "CASCADE_DRYRUN: stopped after asset resolution, before Kling. Inspect the paths logged above, then re-run without QVTR_CASCADE_DRYRUN=1.",
    );
  }
  return references;
}

function logReferences({ cast, locationPlate, openingFrame }: SceneReferences): void {
  console.log(`[cascade] Location plate: ${locationPlate?.path ?? "(none)"}`);
  console.log(`[cascade] Opening frame: ${openingFrame?.path ?? "(none)"}`);
  for (const [i, { characterName, face, refUrls }] of cast.entries()) {
    console.log(`[cascade] @Element${i + 1} ${characterName}: ${face}, ${refUrls.join(", ")}`);
  }
}
