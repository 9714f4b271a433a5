import type { SizeRange } from "../kit/resize-handle.tsx";
import { createStore } from "../stores/create-store.ts";

/** How wide and high the panels of the rooms are, in pixels. Rooms share a size and each shows it within its own
 *  range, so one that was dragged far in Compose is simply at its widest in Write. */
export const defaultSizes = {
  leftPanelWidth: 280,
  /** No genre ends in "…". */
  composeLeftWidth: 360,
  rightPanelWidth: 320,
  binWidth: 320,
  rolesWidth: 260,
  actorsWidth: 300,
  /** All tracks, V1, A1 and A2 unfolded. */
  editTimelineHeight: 420,
  /** All tracks folded. */
  composeTimelineHeight: 300,
};

export type SizeName = keyof typeof defaultSizes;

export const useLayoutSizes = createStore(() => defaultSizes);

export const ranges = {
  left: [200, 400],
  right: [280, 500],
  composeLeft: [260, 420],
  composeRight: [260, 480],
  bin: [160, 400],
  bottom: [200, 600],
  roles: [200, 380],
  actors: [240, 440],
} as const satisfies Record<string, SizeRange>;
