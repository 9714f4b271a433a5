import { rememberedCopy } from "./remembered.ts";

/** Before any of the window's code has run, its page shows what stood here when it was left. */
const look = rememberedCopy<{ style?: string; html: string } | null>("qvtr_first_look", null);

/** The studio has drawn the same itself, or shows something else. */
export function endFirstLook(): void {
  document.getElementById("first-look")?.remove();
  look.forget();
}

/** Keeps what the next page begins with, also when this one is only loaded anew, until the answer is called. */
export function keepFirstLook(draw: () => string): () => void {
  const keep = () => {
    // Another version of the studio names its styles otherwise.
    const style = document.querySelector<HTMLLinkElement>("link[rel=stylesheet]")?.href;
    look.write({ style, html: draw() });
  };
  addEventListener("pagehide", keep);
  return () => removeEventListener("pagehide", keep);
}
