import type { LookbookElement } from "./lookbook-panel.tsx";

export interface LookbookItemOverlayProps {
  element: LookbookElement;
  onClose: () => void;
  /** Shows one of the item's pictures large. */
  onImageLightbox: (paths: readonly string[], index: number) => void;
}

/** An item opened over the workbench. */
export function LookbookItemOverlay(_: LookbookItemOverlayProps) {
  return null;
}
