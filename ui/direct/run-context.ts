import type { CharacterPackage } from "../../common/direct/prepared-scene.ts";
import type { ProjectSettings } from "../../common/project.ts";
import type { ActionNotes } from "./room-state.ts";

/** With which words and settings the present run was ordered, for the record of its take. */
export interface RunContext {
  /** The `projectToken()` of its film. */
  film: string | null;
  sceneNumber: number;
  /** Of several scenes in one take: joined with " → ". */
  sceneHeading: string;
  cast: CharacterPackage[];
  settings: ProjectSettings;
  /** As they were sent. */
  directorNotes?: string;
  /** Absent when ACTION was pressed by key. */
  notes?: ActionNotes;
  /** The queue was filmed along, and is empty afterwards. */
  isChain?: boolean;
  /** From a prompt. Not every engine says so in its result. */
  pickupPrompt?: string;
}

let present: RunContext | null = null;

/** Null when nothing is filmed, and after a reload: then the take tells all that is known. */
export function runContext(): RunContext | null {
  return present;
}

export function rememberRun(context: RunContext | null): void {
  present = context;
}
