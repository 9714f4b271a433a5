import { useCallback, useState } from "react";

/** Which of many things of one size a scroller shows: from the first to before the second, and one more on either side.
 *  Give it the `ref`. */
export function useInSight(size: number, along: "x" | "y") {
  const [range, setRange] = useState<readonly [number, number]>([0, 0]);
  const ref = useCallback(
    (scroller: HTMLElement | null) => {
      if (!scroller) return;
      const look = () => {
        const { scrollLeft, clientWidth, scrollTop, clientHeight } = scroller;
        const [passed, room] = along === "x" ? [scrollLeft, clientWidth] : [scrollTop, clientHeight];
        const from = Math.max(0, Math.floor(passed / size) - 1);
        const to = Math.ceil((passed + room) / size) + 1;
        setRange((before) => (before[0] === from && before[1] === to ? before : [from, to]));
      };
      const sizes = new ResizeObserver(look);
      sizes.observe(scroller);
      scroller.addEventListener("scroll", look, { passive: true });
      look();
      return () => {
        sizes.disconnect();
        scroller.removeEventListener("scroll", look);
      };
    },
    [size, along],
  );
  return { ref, range };
}
