import { useMemo } from "react";
import type { TakeRecord } from "../../../common/takes.ts";
import { createStore } from "../../stores/create-store.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";

/** The takes of the open film that have come and that nobody has watched yet, by their ids. */
const useUnwatched = createStore<{ ids: ReadonlySet<string> }>(() => ({ ids: new Set() }));

useProjectStore.subscribe(({ currentProject }, before) => {
  if (currentProject?.id !== before.currentProject?.id) useUnwatched.setState({ ids: new Set() });
});

export function useScenesWithNewTakes(): ReadonlySet<number> {
  const takes = useTakesStore((state) => state.takes);
  const { ids } = useUnwatched();
  return useMemo(
    () => new Set(takes.filter(({ id }) => ids.has(id)).map(({ sceneNumber }) => sceneNumber)),
    [takes, ids],
  );
}

export function markNew(takeId: string): void {
  useUnwatched.setState(({ ids }) => ({ ids: new Set([...ids, takeId]) }));
}

/** The take is on the screen, however one came to it. Those that its scene got before are old by now. */
export function markWatched({ sceneNumber, takeNumber }: TakeRecord): void {
  const { takes } = useTakesStore.getState();
  const old = takes.filter((take) => take.sceneNumber === sceneNumber && take.takeNumber <= takeNumber);
  const { ids } = useUnwatched.getState();
  if (old.some(({ id }) => ids.has(id))) {
    useUnwatched.setState({ ids: ids.difference(new Set(old.map(({ id }) => id))) });
  }
}
