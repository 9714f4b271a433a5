import { useEffect, useEffectEvent, useState } from "react";
import type { PictureSlot } from "../../../common/direct/picture-slot.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { forgetEarlierPicture } from "../picture-orders.ts";

/** A step of the card folds, and says in its head what was chosen in it. */
export interface StepProps {
  sceneNumber: number;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
}

/** A step that takes pictures, also from another step. */
export interface PictureStepProps extends StepProps {
  /** A picture hangs over its head. */
  onPictureOver: () => void;
}

/** For the head of a step: it opens for whoever stays there with a picture. A step that has one slot alone takes it there
 *  as well. */
export function usePictureOver(
  { isOpen, onPictureOver }: Omit<PictureStepProps, "sceneNumber">,
  own?: { slot: PictureSlot; take: (path: string) => void },
) {
  const { isOver, zone } = useDrop({
    accepts: ["picture"],
    onDrop({ picture = "" }) {
      if (!own) return onPictureOver();
      forgetEarlierPicture(own.slot);
      own.take(picture);
    },
  });
  const open = useEffectEvent(() => {
    if (!isOpen) onPictureOver();
  });
  useEffect(() => {
    if (!isOver) return;
    const timer = setTimeout(() => open(), 300);
    return () => clearTimeout(timer);
  }, [isOver]);
  return zone;
}

/** One step is open at a time. While a picture is dragged, those that opened for it stay open as well: else everything
 *  would move below the pointer. */
export function useOpenStep<Step extends string>(first: Step | null | undefined) {
  const [open, setOpen] = useState(first);
  const [forPicture, setForPicture] = useState<readonly Step[]>([]);
  const isDragged = forPicture.length > 0;
  const end = useEffectEvent((event: DragEvent) => {
    if (event.type === "drop" || event.dataTransfer?.dropEffect !== "none") setOpen(forPicture.at(-1));
    setForPicture([]);
  });
  useEffect(() => {
    if (!isDragged) return;
    const listener = (event: DragEvent) => end(event);
    // Whatever takes the drop keeps it to itself.
    const kinds = ["drop", "dragend"] as const;
    for (const kind of kinds) window.addEventListener(kind, listener, true);
    return () => {
      for (const kind of kinds) window.removeEventListener(kind, listener, true);
    };
  }, [isDragged]);
  return {
    open,
    setOpen,
    fold: (step: Step) => ({
      isOpen: open === step || forPicture.includes(step),
      onToggle: (isOpen: boolean) => setOpen(isOpen ? step : null),
      onPictureOver: () => setForPicture((steps) => [...steps, step]),
    }),
  };
}
