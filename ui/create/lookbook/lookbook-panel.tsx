import { EmptyState } from "../../kit/panel.tsx";

/** An item of the lookbook: a place, a person or a mood, with its pictures. */
export interface LookbookElement {
  sectionId: string;
  folderKey: string;
  /** The section's name. */
  label: string;
  name: string;
}

export interface LookbookPanelProps {
  /** The section that the workbench saves into, and whose pictures it offers. */
  activeSection: string | null;
  onSelectSection: (sectionId: string | null) => void;
  /** The item that is open in the middle of the room. */
  expandedElement: LookbookElement | null;
  onExpandElement: (element: LookbookElement | null) => void;
}

export function LookbookPanel(_: LookbookPanelProps) {
  return <EmptyState icon="image" title="Lookbook" text="Your reference pictures will be kept here." />;
}
