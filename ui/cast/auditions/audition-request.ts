import type { AuditionActor, AuditionRequest } from "../../../bridge/contracts/cast.ts";
import { knownOf } from "../../../common/cast/appearance.ts";
import { sceneKey } from "../../../common/continuity.ts";
import type { DialogueLine } from "../../../common/direct/dialogue.ts";
import { locationOfScene } from "../../../common/direct/scene-place.ts";
import { spokenInScene } from "../../../common/direct/spoken-in-scene.ts";
import type { CharacterRecord, SceneRecord } from "../../../common/production.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { rolesIn } from "../board/roles.ts";
import { extractSceneSides, sidesAsText } from "./sides.ts";

/** What the main process is told of a scene and its cast. Roles that nobody plays are left out. */
export function auditionRequest(scene: SceneRecord): AuditionRequest & { sceneNumber: number } {
  const { characters, locations } = useProductionStore.getState();
  const { sceneContinuity, selectedVideoModel } = useProjectStore.getState();
  const { whoPlays } = useCastStore.getState();
  const { number, heading, directionNotes, locationNotes } = scene;
  const sides = extractSceneSides(number);
  const location = locationOfScene(locations, scene);
  return {
    sceneNumber: number,
    sceneHeading: heading,
    sceneSides: sidesAsText(sides),
    dialogueLines: spokenInScene(sides).map(lineAlone),
    actors: rolesIn(characters, number).flatMap((role) => {
      const actor = whoPlays(role.name);
      return actor ? auditionActor(role, actor) : [];
    }),
    directorNotes: notes({
      Direction: directionNotes || sceneContinuity[sceneKey(number)]?.directorNotes,
      "Location notes": locationNotes,
    }),
    locationContext: notes({ Atmosphere: location?.description, "Mood/lighting": location?.mood }),
    videoModel: selectedVideoModel,
  };
}

function lineAlone({ characterName, text, orderIndex }: DialogueLine): DialogueLine {
  return { characterName, text, orderIndex };
}

function auditionActor(role: CharacterRecord, actor: Actor): AuditionActor {
  const { gender, age, ethnicity, build, height, weight, hairColor, hairStyle, eyeColor, skinTone } =
    knownOf(actor);
  const { influences = "" } = actor;
  return {
    actorId: actor.id,
    characterName: role.name,
    actorName: actor.name,
    ...{ gender, age, ethnicity, build, height, weight, hairColor, hairStyle, eyeColor, skinTone },
    distinguishingFeatures: actor.distinguishingFeatures ?? "",
    actorDescription: actor.description ?? "",
    influences:
      typeof influences === "string"
        ? influences
        : [influences.actingInfluences, influences.training, influences.knownFor].filter(Boolean).join("\n"),
    voiceDescription: actor.voiceDescription ?? "",
    roleDescription: role.description ?? "",
    voiceId: actor.voiceId ?? null,
    headshotPath: actor.headshotPath ?? null,
  };
}

function notes(words: Record<string, string | undefined>): string | undefined {
  const lines = Object.entries(words).flatMap(([about, text]) => (text?.trim() ? `${about}: ${text}` : []));
  return lines.length > 0 ? lines.join("\n") : undefined;
}
