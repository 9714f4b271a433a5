import { messageOf } from "../../common/result.ts";
import type { Studio } from "../studio.ts";

/** What the assistant knows of the open film. It never stands in the way of an answer. */
export async function filmReport({ project }: Studio): Promise<string> {
  if (!project.path) return "No project currently open.";
  try {
    const { generateProjectBible } = await import("../storage/project-bible.ts");
    return generateProjectBible(project.path);
  } catch (error) {
    return `(Could not load project bible: ${messageOf(error)})`;
  }
}
