export { ComposeActionBar } from "./action-bar.tsx";
export { ComposePanel } from "./prompt/compose-panel.tsx";
export { ComposeRightPanel } from "./takes/takes-panel.tsx";
