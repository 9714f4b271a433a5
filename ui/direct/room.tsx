export { DirectTab } from "./direct-tab.tsx";

export { SceneStripsPanel } from "./scenes/scene-strips-panel.tsx";
export { ScenesSidePanel } from "./scenes/scenes-side-panel.tsx";
