import "./base.css";
import { showTips } from "./tip.ts";

/** What the kit needs once for each window. Import it before the first screen is drawn. */
showTips();

// A file let go beside every drop zone would make the browser leave the studio and open it.
window.addEventListener("dragover", (event) => {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "none";
});
window.addEventListener("drop", (event) => {
  if (event.dataTransfer?.types.includes("Files")) event.preventDefault();
});
