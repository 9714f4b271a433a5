/** All sections side by side over the middle of the room, to copy pictures from one item to another. */
export function LookbookMirror(_: { onClose: () => void }) {
  return null;
}
