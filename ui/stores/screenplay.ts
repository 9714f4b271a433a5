import type { Node as EditorDocument } from "prosemirror-model";
import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import { hasScriptText } from "../../common/screenplay/stored-screenplay.ts";
import { createStore } from "./create-store.ts";

/** The script as the Write tab last published it. */
export interface ScreenplayStore {
  /** The editor's own document; null until it has taken up the script. */
  screenplayDoc: EditorDocument | null;
  screenplayJSON: ScreenplayDocument | null;
  /** The writer took the last word off the page. One that is blank for another reason says nothing about the film. */
  isEmptied: boolean;
  /** Scenes to be rendered after the selected one, in the order they were queued. */
  chainedSceneNumbers: number[];

  setScreenplay(doc: EditorDocument | null, json: ScreenplayDocument | null): void;
  updateScreenplay(doc: EditorDocument): void;
  clearScreenplay(): void;
  toggleChainedScene(sceneNumber: number): void;
  clearChainedScenes(): void;
}

export const useScreenplayStore = createStore<ScreenplayStore>((set, get) => ({
  screenplayDoc: null,
  screenplayJSON: null,
  isEmptied: false,
  chainedSceneNumbers: [],

  setScreenplay: (screenplayDoc, screenplayJSON) =>
    set((before) => ({
      screenplayDoc,
      screenplayJSON,
      isEmptied: before.isEmptied && screenplayJSON === before.screenplayJSON,
    })),
  updateScreenplay(doc) {
    const { screenplayDoc, screenplayJSON, isEmptied } = get();
    if (screenplayJSON && screenplayDoc?.eq(doc)) return;
    const json = doc.toJSON() as ScreenplayDocument;
    set({
      screenplayDoc: doc,
      screenplayJSON: json,
      isEmptied: !hasScriptText(json) && (isEmptied || hasScriptText(screenplayJSON)),
    });
  },
  clearScreenplay: () => get().setScreenplay(null, null),
  toggleChainedScene: (sceneNumber) =>
    set(({ chainedSceneNumbers: chained }) => ({
      chainedSceneNumbers: chained.includes(sceneNumber)
        ? chained.filter((number) => number !== sceneNumber)
        : [...chained, sceneNumber],
    })),
  clearChainedScenes: () =>
    set(({ chainedSceneNumbers: chained }) => ({ chainedSceneNumbers: chained.length > 0 ? [] : chained })),
}));
