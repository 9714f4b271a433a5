import { useEffect } from "react";
import { EmptyState } from "../../kit/panel.tsx";
import { openLookbook } from "./lookbook.ts";

/** An item that is opened in the middle of the room. */
export interface LookbookElement {
  sectionId: string;
  /** The section's name. */
  label: string;
  name: string;
}

export interface LookbookPanelProps {
  /** The section that the workbench saves into, and whose pictures it offers. */
  activeSection: string | null;
  onSelectSection: (sectionId: string | null) => void;
  expandedElement: LookbookElement | null;
  onExpandElement: (element: LookbookElement | null) => void;
  isMirrorOpen: boolean;
  onMirror: (isOpen: boolean) => void;
}

export function LookbookPanel(_: LookbookPanelProps) {
  useEffect(openLookbook, []);
  return <EmptyState icon="image" title="Lookbook" text="Your reference pictures will be kept here." />;
}
