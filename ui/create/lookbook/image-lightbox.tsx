export interface ImageLightboxProps {
  paths: readonly string[];
  index: number;
  onNavigate: (index: number) => void;
  onClose: () => void;
}

/** Pictures over the whole window, one at a time. They can be cropped in place and dragged out. */
export function ImageLightbox(_: ImageLightboxProps) {
  return null;
}
