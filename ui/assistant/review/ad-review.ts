import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";

/** The assistant shows several pictures, and the film-maker takes one. */
export interface AdReviewStore {
  isOpen: boolean;
  title: string;
  subtitle: string;
  items: ReviewPickerItem[];
  isRegenerating: boolean;
  /** Why no new pictures came. */
  problem: string | null;
  _resolve: ((choice: AdReviewChoice) => void) | null;
  _onRegenerate: ((notes: string) => void) | null;

  /** Settles with what was chosen. A second question cancels the first. */
  openModal(question: ReviewQuestion): Promise<AdReviewChoice>;
  setItems(items: ReviewPickerItem[]): void;
  /** Beginning again forgets the problem of the last time. */
  setIsRegenerating(isRegenerating: boolean): void;
  setProblem(problem: string): void;
  _select(index: number): void;
  _cancel(): void;
  /** The picker stays open: whoever opened it brings new pictures. */
  _requestRegenerate(notes: string): void;
}

export interface ReviewPickerItem {
  imagePath: string;
  caption: string;
}

export type AdReviewChoice = { type: "select"; index: number } | { type: "cancel" };

export interface ReviewQuestion {
  title: string;
  subtitle?: string;
  items: ReviewPickerItem[];
  onRegenerate?: (notes: string) => void;
}

export const useAdReviewStore = createStore<AdReviewStore>((set, get) => {
  function close(choice: AdReviewChoice): void {
    const resolve = get()._resolve;
    set({ isOpen: false, _resolve: null, _onRegenerate: null });
    resolve?.(choice);
  }
  return {
    isOpen: false,
    title: "",
    subtitle: "",
    items: [],
    isRegenerating: false,
    problem: null,
    _resolve: null,
    _onRegenerate: null,

    openModal({ title, subtitle = "Pick a look, or give notes and regenerate.", items, onRegenerate }) {
      close({ type: "cancel" });
      return new Promise((_resolve) =>
        set({
          ...{ isOpen: true, title, subtitle, items, isRegenerating: false, problem: null },
          ...{ _resolve, _onRegenerate: onRegenerate ?? null },
        }),
      );
    },
    setItems: (items) => set({ items }),
    setIsRegenerating: (isRegenerating) =>
      set({ isRegenerating, problem: isRegenerating ? null : get().problem }),
    setProblem: (problem) => set({ problem }),
    _select: (index) => close({ type: "select", index }),
    _cancel: () => close({ type: "cancel" }),
    _requestRegenerate: (notes) => get()._onRegenerate?.(notes),
  };
});

// What was asked about one film is not answered in the next.
useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.id !== before.currentProject?.id) useAdReviewStore.getState()._cancel();
});
