/** `x` and `y` are pixels from where the button was pressed. */
export type Pull = (move: PointerEvent, x: number, y: number) => void;

/** Calls `pull` with every move of a pressed pointer, wherever in the window it goes, and `letGo` once in the end. The
 *  answer ends it early. */
export function followPointer(
  press: Pick<PointerEvent, "clientX" | "clientY">,
  pull: Pull,
  letGo?: () => void,
): () => void {
  const following = new AbortController();
  const { signal } = following;
  const end = () => {
    if (signal.aborted) return;
    following.abort();
    letGo?.();
  };
  const follow = (move: PointerEvent) => {
    // Whatever opened meanwhile may have kept the release to itself.
    if (move.buttons === 0) end();
    else pull(move, move.clientX - press.clientX, move.clientY - press.clientY);
  };
  window.addEventListener("pointermove", follow, { signal });
  for (const release of ["pointerup", "pointercancel", "blur"]) {
    window.addEventListener(release, end, { signal });
  }
  return end;
}
