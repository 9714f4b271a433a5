import { bridge } from "../bridge.ts";
import { useProjectStore } from "../stores/project.ts";

/** Keeps a frame of a video among the open film's takes, and answers its file. It fails with words for the film-maker. */
export async function keepFrame(imageBase64: string): Promise<string> {
  const projectPath = useProjectStore.getState().currentProject?.path;
  if (!projectPath) throw new Error("Save your project first");
  const answer = await bridge()!.effectsSaveFaceCapture({ imageBase64, projectPath });
  if (!answer.success) throw new Error(answer.error || "Failed to save captured frame");
  return answer.filePath;
}
