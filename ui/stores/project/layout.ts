import type { StateCreator } from "zustand";
import { remembered } from "../../kit/remembered.ts";
import { fireWindowEvent } from "../../window-events.ts";
import type { ProjectStore } from "../project.ts";

/** Which room is open, and what is chosen there. */
export interface LayoutSlice {
  isLeftPanelOpen: boolean;
  isRightPanelOpen: boolean;
  appMode: AppMode;
  /** Also -1 for imported takes and -2 for pickup shots. */
  selectedSceneNumber: number | null;
  setAppMode(mode: AppMode): void;
  toggleLeftPanel(): void;
  toggleRightPanel(): void;
  setSelectedScene(sceneNumber: number | null): void;
}

export type AppMode = "write" | "render" | "direct" | "cast" | "edit" | "compose" | "feedback";

const lastMode = remembered<AppMode>("qvtr_last_app_mode", "write");

export const layoutSlice: StateCreator<ProjectStore, [], [], LayoutSlice> = (set, get) => ({
  isLeftPanelOpen: true,
  isRightPanelOpen: true,
  appMode: lastMode.read(),
  selectedSceneNumber: null,
  setAppMode(appMode) {
    set({ appMode });
    lastMode.write(appMode);
    fireWindowEvent("tab_changed", { tab: appMode });
  },
  toggleLeftPanel() {
    const isLeftPanelOpen = !get().isLeftPanelOpen;
    set({ isLeftPanelOpen });
    if (isLeftPanelOpen) fireWindowEvent("left_panel_opened");
  },
  toggleRightPanel: () => set({ isRightPanelOpen: !get().isRightPanelOpen }),
  setSelectedScene: (selectedSceneNumber) => set({ selectedSceneNumber }),
});
