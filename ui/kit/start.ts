import "./base.css";
import { refuseStrayFiles } from "./stray-files.ts";
import { showTips } from "./tip.ts";

/** What the kit needs once for each window. Import it before the first screen is drawn. */
showTips();

window.addEventListener("dragover", refuseStrayFiles);
window.addEventListener("drop", refuseStrayFiles);
