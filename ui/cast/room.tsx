/** The room in which every role gets its actor. The frame places its parts. */
export { CastMode } from "./board/cast-mode.tsx";
export { CastingPanel } from "./board/casting-panel.tsx";
export { RolesPanel } from "./board/roles-panel.tsx";
export { CastStatusBar } from "./board/status-bar.tsx";
