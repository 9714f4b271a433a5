export interface ViewedPictures {
  paths: readonly string[];
  index: number;
}

export interface CentreViewerProps extends ViewedPictures {
  onNavigate: (viewed: ViewedPictures) => void;
  onClose: () => void;
}

/** A picture of an opened item, as large as the middle of the room. */
export function CentreViewer(_: CentreViewerProps) {
  return null;
}
