import { type PointerEvent, useRef, useState } from "react";
import { followPointer } from "../../kit/follow-pointer.ts";
import styles from "./bin.module.css";

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** A frame that is drawn around takes to choose them. `begin` takes the press on the bin; `frame` is what one sees. */
export function useMarquee(onChoose: (ids: string[]) => void) {
  const [box, setBox] = useState<Box>();
  const latest = useRef<Box>(undefined);

  function begin(press: PointerEvent<HTMLElement>): void {
    const bin = press.currentTarget;
    const { clientX: x, clientY: y } = press;
    followPointer(
      press,
      ({ clientX, clientY }) => {
        latest.current = {
          left: Math.min(x, clientX),
          top: Math.min(y, clientY),
          right: Math.max(x, clientX),
          bottom: Math.max(y, clientY),
        };
        setBox(latest.current);
      },
      () => {
        const drawn = latest.current;
        latest.current = undefined;
        setBox(undefined);
        if (drawn) onChoose(takesWithin(bin, drawn));
      },
    );
  }
  const frame = box && (
    <i
      className={styles.marquee}
      style={{ left: box.left, top: box.top, width: box.right - box.left, height: box.bottom - box.top }}
    />
  );
  return { begin, frame };
}

/** Of a card that is partly scrolled away only what one sees can be touched. */
function takesWithin(bin: HTMLElement, drawn: Box): string[] {
  return [...bin.querySelectorAll<HTMLElement>("[data-take]")].flatMap((card) => {
    const sight = [card, card.closest("[data-scrolls=y]")!, card.closest("[data-scrolls=x]")!]
      .map((element) => element.getBoundingClientRect())
      .reduce<Box>(overlap, drawn);
    return sight.left <= sight.right && sight.top <= sight.bottom ? card.dataset.take! : [];
  });
}

function overlap(one: Box, other: Box): Box {
  return {
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  };
}
