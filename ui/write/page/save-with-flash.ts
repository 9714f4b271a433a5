import { saveProject } from "../../film/save-film.ts";
import type { SaveAnswer } from "../../stores/app-bridge.ts";
import { usePageStatus } from "./page-status.ts";

/** Saves the film, and says so beside the page. */
export async function saveWithFlash(): Promise<SaveAnswer> {
  const answer = await saveProject();
  if (answer.success) usePageStatus.setState({ savedAt: Date.now() });
  return answer;
}
