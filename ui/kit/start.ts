import "./base.css";
import { refuseStrayDrags } from "./stray-drags.ts";
import { showTips } from "./tip.ts";

/** What the kit needs once for each window. Import it before the first screen is drawn. */
showTips();

window.addEventListener("dragover", refuseStrayDrags);
window.addEventListener("drop", refuseStrayDrags);
