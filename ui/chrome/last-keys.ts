/** Hears every key press after all other handlers of the page, also one that a field kept to itself. Until the
 *  answer is called. */
export function hearKeysLast(hear: (event: KeyboardEvent) => void): () => void {
  function first(event: KeyboardEvent): void {
    const last = () => {
      window.removeEventListener("keydown", last);
      hear(event);
    };
    // What is added now comes after everything that listens already.
    window.addEventListener("keydown", last);
    event.stopPropagation = () => {
      Event.prototype.stopPropagation.call(event);
      window.removeEventListener("keydown", last);
      // The handler that stopped it may still prevent the default.
      queueMicrotask(last);
    };
  }
  window.addEventListener("keydown", first, { capture: true });
  return () => window.removeEventListener("keydown", first, { capture: true });
}
