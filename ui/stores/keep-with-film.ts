import { useProjectStore } from "./project.ts";

/** What is typed for a film and stored nowhere: it goes with its film, and is there again when that is opened again, as
 *  long as the studio runs. */
export function keepWithFilm<Typed>(read: () => Typed, show: (typed: Typed) => void): void {
  const kept = new Map<string | undefined, Typed>();
  const nothing = read();
  useProjectStore.subscribe(({ currentProject }, before) => {
    const [film, last] = [currentProject?.id, before.currentProject?.id];
    if (film === last) return;
    kept.set(last, read());
    show(kept.get(film) ?? nothing);
  });
}
