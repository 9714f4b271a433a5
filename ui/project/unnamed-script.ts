import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import { isScreenplay } from "../../common/screenplay/stored-screenplay.ts";
import { readLocal, removeLocal, writeLocal } from "../local-storage.ts";
import { useProjectStore } from "../stores/project.ts";
import { filmInStores, takeInLastWords } from "./film-record.ts";
import { showScript } from "./load-film.ts";

/** Whoever writes without having named a film has no folder that their words could be saved in. The window remembers
 *  them, so that a power cut takes nothing. */

const key = "qvtr:unnamed_script";

export function rememberUnnamedScript(): void {
  if (useProjectStore.getState().currentProject?.path) return;
  takeInLastWords();
  const { screenplay } = filmInStores();
  if (screenplay) writeLocal(key, JSON.stringify(screenplay));
  else removeLocal(key);
}

useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.path && currentProject.path !== before.currentProject?.path) removeLocal(key);
});

/** Puts the words back on the page; false when there are none. */
export function showUnnamedScript(): boolean {
  const script = remembered();
  if (script) showScript(script);
  return script !== null;
}

function remembered(): ScreenplayDocument | null {
  try {
    const script: unknown = JSON.parse(readLocal(key) ?? "null");
    return isScreenplay(script) ? script : null;
  } catch {
    return null;
  }
}
