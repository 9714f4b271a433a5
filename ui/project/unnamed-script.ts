import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import { isScreenplay } from "../../common/screenplay/stored-screenplay.ts";
import { bridge } from "../bridge.ts";
import { useProjectStore } from "../stores/project.ts";
import { filmInStores, takeInLastWords } from "./film-record.ts";
import { showScript } from "./load-film.ts";

/** Whoever writes without having named a film has no folder for their words. They are kept among the preferences
 *  until they have one, so that a power cut takes nothing. */
let kept: ScreenplayDocument | null = null;

export function keepUnnamedScript(): void {
  if (useProjectStore.getState().currentProject?.path) return;
  takeInLastWords();
  keep(filmInStores().screenplay);
}

/** Puts the words back on the page; false when there are none. */
export async function showUnnamedScript(): Promise<boolean> {
  const { unnamedScript } = (await bridge()?.preferencesLoad()) ?? {};
  if (!isScreenplay(unnamedScript)) return false;
  kept = unnamedScript;
  showScript(unnamedScript);
  return true;
}

useProjectStore.subscribe(({ currentProject }) => {
  if (currentProject?.path) keep(null);
});

function keep(script: ScreenplayDocument | null): void {
  if (script === kept) return;
  kept = script;
  void bridge()?.preferencesSave({ unnamedScript: script });
}
