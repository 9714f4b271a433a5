/** The newest pictures of the workbench. */
export function RendersStrip() {
  return null;
}

/** The newest frames taken out of films. */
export function CapturesStrip() {
  return null;
}
