/*
 * Toggles a sound in the given player; if that fails, it logs the error and tells the user, so
 * callers can drop the promise without catching anything.
 */
import { plainPath } from "../../../common/local-path.ts";
import { tellUser } from "../../kit/ask.tsx";
import type { SoundPlayer } from "../../sound/player.ts";

/** Plays a sound of the film, or stops it. */
export async function toggleSound(player: SoundPlayer, id: string, filePath: string): Promise<void> {
  try {
    await player.toggle(id, filePath);
  } catch (error) {
    console.error("[ComposeRightPanel] Audio play failed:", filePath, error);
    const causes = "Its file is missing or damaged, or must be saved as MP3 or WAV first";
    void tellUser("This sound can’t be played.", `${causes}: ${plainPath(filePath)}`);
  }
}
