import type { Node as EditorDocument } from "prosemirror-model";
import type { ScreenplayDocument } from "../../common/screenplay/document.ts";
import { createStore } from "./create-store.ts";

/** The script as the Write tab last published it. */
export interface ScreenplayStore {
  /** The editor's own document; null until it has taken up the script. */
  screenplayDoc: EditorDocument | null;
  screenplayJSON: ScreenplayDocument | null;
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
  chainedSceneNumbers: [],

  setScreenplay: (screenplayDoc, screenplayJSON) => set({ screenplayDoc, screenplayJSON }),
  updateScreenplay(doc) {
    const { screenplayDoc, screenplayJSON } = get();
    if (screenplayJSON && screenplayDoc?.eq(doc)) return;
    set({ screenplayDoc: doc, screenplayJSON: doc.toJSON() as ScreenplayDocument });
  },
  clearScreenplay: () => set({ screenplayDoc: null, screenplayJSON: null }),
  toggleChainedScene: (sceneNumber) =>
    set(({ chainedSceneNumbers: chained }) => ({
      chainedSceneNumbers: chained.includes(sceneNumber)
        ? chained.filter((number) => number !== sceneNumber)
        : [...chained, sceneNumber],
    })),
  clearChainedScenes: () =>
    set(({ chainedSceneNumbers: chained }) => ({ chainedSceneNumbers: chained.length > 0 ? [] : chained })),
}));
