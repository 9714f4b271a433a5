import { startTransition, useEffect, useState } from "react";

/** The start of a long list, and all of it once that has been painted, so that its room is there at once. */
export function useRestLater<Item>(list: readonly Item[], first = 24): readonly Item[] {
  const [isWhole, setWhole] = useState(list.length <= first);
  useEffect(() => {
    const frame = requestAnimationFrame(() => startTransition(() => setWhole(true)));
    return () => cancelAnimationFrame(frame);
  }, []);
  return isWhole ? list : list.slice(0, first);
}
