import type { ActorRecord } from "../cast.ts";
import type { SceneRecord } from "../production.ts";
import type { DialogueLine } from "./dialogue.ts";
import type { ScriptBlockRef } from "./request.ts";

/** A scene as it is packed for filming, from which the request is written. */
export interface PreparedScene {
  scene: SceneRecord;
  sceneNum: number;
  sceneText: string;
  dialogueLines: DialogueLine[];
  characterPackages: CharacterPackage[];
  locationContext?: string;
  scriptShots: ScriptBlockRef[];
  scriptDirections: ScriptBlockRef[];
}

/** One character of a scene as the take sees them. */
export interface CharacterPackage {
  characterName: string;
  characterId: string;
  actor: ActorRecord<unknown> | null;
  sceneWardrobe?: SceneWardrobe;
  /** Absent while nobody is cast. */
  physicalDescription?: string;
  voiceReferenceSample?: string;
  voiceId?: string;
  /** All that they say in the scene. */
  dialogueText?: string;
}

/** What is worn in this scene, as far as somebody has said so. */
export interface SceneWardrobe {
  description?: string;
  referenceImages: string[];
}
