import { startTransition, useEffect, useState } from "react";

/** The start of a long list, and all of it once that has been painted, so that its room is there at once. */
export function useRestLater<Item>(list: readonly Item[], first = 24): readonly Item[] {
  const [isWhole, setWhole] = useState(list.length <= first);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => startTransition(() => setWhole(true)));
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
  return isWhole ? list : list.slice(0, first);
}
