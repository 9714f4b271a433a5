import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { bridge } from "../../bridge.ts";
import { createStore } from "../../stores/create-store.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { type CreateSettings, changeSettings, keptPrompts, useCreateSettings } from "./settings.ts";

/** Whether a prompt is being written, whatever is looked at meanwhile. All ways to ask for one share its place. */
export const usePromptWriting = createStore(() => ({ isOn: false }));

/** Has a prompt written from rough words. It takes the place of the one that was written before. */
export async function generateCreatePrompt(text: string): Promise<void> {
  const input = text.trim();
  if (!input || usePromptWriting.getState().isOn) return;
  usePromptWriting.setState({ isOn: true });
  try {
    const answer = await bridge()!.renderGeneratePrompt({ model: useCreateSettings.getState().model, input });
    if (!answer.success) throw new Error(answer.error);
    if (!answer.prompt) throw new Error("No prompt came back. Try again, or use other words.");
    changeSettings({ generatedPrompt: answer.prompt });
  } finally {
    usePromptWriting.setState({ isOn: false });
  }
}

/** Asks for a scene's place alone. Its lines tell in what light and mood that is. */
export function placeOfScene(sceneNumber: number): string {
  const { screenplayJSON } = useScreenplayStore.getState();
  const lines = getSceneElements(screenplayJSON, sceneNumber).map(({ text }) => text);
  return `${lines.join("\n").trim()}\n\nDescribe only the location of this scene, in its light and atmosphere, without any people.`;
}

/** The preferences hold the same list, and are right where they hold any. */
let fromPreferences: Promise<void> | undefined;

export function loadSavedPrompts(): Promise<void> {
  fromPreferences ??= (async () => {
    const { savedCreatePrompts } = (await bridge()?.preferencesLoad()) ?? {};
    if (!Array.isArray(savedCreatePrompts) || savedCreatePrompts.length === 0) return;
    useCreateSettings.setState({ savedPrompts: savedCreatePrompts as string[] });
  })().catch(() => {});
  return fromPreferences;
}

export async function savePrompt(text: string): Promise<void> {
  const prompt = text.trim();
  if (!prompt) return;
  await changeSavedPrompts((prompts) => (prompts.includes(prompt) ? prompts : [prompt, ...prompts]));
}

export async function deletePrompt(prompt: string): Promise<void> {
  await changeSavedPrompts((prompts) => prompts.filter((each) => each !== prompt));
}

async function changeSavedPrompts(change: (prompts: string[]) => string[]): Promise<void> {
  // Written before they were read, the preferences would lose what they alone hold.
  await loadSavedPrompts();
  const savedPrompts = change(useCreateSettings.getState().savedPrompts);
  changeSettings({ savedPrompts });
  keptPrompts.write(savedPrompts);
  await bridge()?.preferencesSave({ savedCreatePrompts: savedPrompts });
}

/** Whether there is a prompt to paint by. */
export function isPromptReady(settings: CreateSettings, hasScene: boolean): boolean {
  const { model, prompt, promptMode, generatedPrompt } = settings;
  if (model === "char-sheet") return true;
  const isWritten = generatedPrompt.trim() !== "";
  if (model === "characters" || promptMode === "self" || promptMode === "saved") return prompt.trim() !== "";
  return promptMode === "ai" ? isWritten : isWritten && hasScene;
}
