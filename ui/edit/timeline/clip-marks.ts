/*
 * Gives each colour label its colour and each transition its icon and name, for clips and their
 * menu alike.
 */
import type { ColorLabel, TransitionType } from "../../../common/edit/timeline.ts";
import type { IconName } from "../../kit/icon.tsx";

export const colorLabels: Record<ColorLabel, string> = {
  red: "#ef4444",
  green: "#22c55e",
  blue: "#3b82f6",
  yellow: "#eab308",
  purple: "#a855f7",
};

/**
 * The clip menu lists the types in this order. The two fades share an icon, and only full tells
 * them apart.
 */
export const transitions: Record<TransitionType, { name: IconName; full?: boolean }> = {
  cross_dissolve: { name: "dissolve" },
  fade_black: { name: "triangle", full: true },
  fade_white: { name: "triangle" },
  dip_white: { name: "diamond" },
};

export const transitionNames: Record<TransitionType, string> = {
  cross_dissolve: "Cross Dissolve",
  fade_black: "Fade from Black",
  fade_white: "Fade from White",
  dip_white: "Dip to White",
};
