import { useLayoutEffect, useState } from "react";
import { useFilmStatus } from "../film/film-status.ts";
import { Spinner } from "../kit/spinner.tsx";
import { useProjectStore } from "../stores/project.ts";
import styles from "./opening-curtain.module.css";

/** While a film is being opened nobody can change what is about to be replaced. Most open before this is seen. */
export function OpeningCurtain() {
  const isLoading = useFilmStatus((state) => state.isLoading);
  return isLoading && <Curtain />;
}

function Curtain() {
  // Over a film the curtain is slow to fall. An empty studio is not worth a look.
  const [isOverFilm] = useState(() => Boolean(useProjectStore.getState().currentProject?.path));
  // The page keeps the focus, so that its writer can go on at once.
  useLayoutEffect(() => {
    const hold = (event: Event) => {
      if (!(event.target as Element).closest("#root")) return;
      event.preventDefault();
      event.stopPropagation();
    };
    const ways = ["keydown", "beforeinput", "drop"];
    for (const way of ways) window.addEventListener(way, hold, { capture: true });
    return () => {
      for (const way of ways) window.removeEventListener(way, hold, { capture: true });
    };
  }, []);
  return (
    <div className={styles.curtain} data-over={isOverFilm ? "film" : undefined} role="status">
      <p>
        <Spinner size={20} />
        Opening…
      </p>
    </div>
  );
}
