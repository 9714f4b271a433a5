import { useEffect, useRef } from "react";
import { useProjectStore } from "../../stores/project.ts";

/** A scene in a list: a press selects it for every room of the studio, another one selects none. */
export function useSceneChoice(sceneNumber: number) {
  const isSelected = useProjectStore((state) => state.selectedSceneNumber === sceneNumber);
  const element = useRef<HTMLLIElement>(null);
  const isNew = useRef(true);
  useEffect(() => {
    const item = element.current;
    // Who comes to the list sees where it begins, as long as the scene is in sight.
    const shown = isNew.current ? item?.firstElementChild : item;
    isNew.current = false;
    if (!isSelected) return;
    const frame = requestAnimationFrame(() =>
      shown?.scrollIntoView({ block: "nearest", behavior: "smooth" }),
    );
    return () => cancelAnimationFrame(frame);
  }, [isSelected]);
  return {
    isSelected,
    element,
    press: () => useProjectStore.getState().setSelectedScene(isSelected ? null : sceneNumber),
  };
}
