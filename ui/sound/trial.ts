import { createSoundPlayer } from "./player.ts";
import { createRecorder } from "./recorder.ts";

/** A page for the tests: only a browser plays and records. */
export const trial = { player: createSoundPlayer(), recorder: createRecorder() };
Object.assign(window, { trial });
