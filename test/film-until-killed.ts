import path from "node:path";
import type { Desktop } from "../desktop/desktop.ts";
import { setAccessToken } from "../main/services/access-token.ts";
import { renderLongForm } from "../main/services/kling/long-form.ts";
import { createStudio, studioFolders } from "../main/studio.ts";

/** Films a scene of two clips. Somebody ends it before the second has come. */
const [home = "", token = ""] = process.argv.slice(2);
const studio = createStudio({} as Desktop, { folders: studioFolders(home) });
setAccessToken(studio, token);
const chunks = ["Nora enters.", "Nora leaves."].map((prompt, chunkIndex) => ({
  chunkIndex,
  shots: [{ description: "", prompt, duration: 3 }],
  totalDuration: 3,
  startsAt: 3 * chunkIndex,
  styleReminder: "",
}));
await renderLongForm(studio, {
  plan: {
    chunks,
    totalDuration: 6,
    masterPrompt: "",
    negativePrompt: "",
    sceneHeading: "INT. KITCHEN - NIGHT",
    styleAnchor: "",
  },
  settings: { duration: 6, aspectRatio: "16:9", generateAudio: true },
  outputDir: path.join(studio.folders.films, "Night Shoot/Takes/scene-1"),
});
