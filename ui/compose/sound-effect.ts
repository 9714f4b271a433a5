import type { SfxTakeRecord } from "../../common/compose/takes.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { failure, type Result } from "../../common/result.ts";
import { bridge } from "../bridge.ts";
import { runAutosave } from "../film/autosave.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { filmOfOrder, type PaidOrder, paidOrders } from "../film/paid-orders.ts";
import { useComposeStore } from "../stores/compose.ts";
import { projectToken } from "../stores/film.ts";
import { useProjectStore } from "../stores/project.ts";

/** Makes the sound that was described. */
export async function generateSfxTake(): Promise<void> {
  const store = useComposeStore.getState();
  const description = store.sfxDirection.trim();
  if (!description || store.isSfxLoading) return;
  const take: SfxTakeRecord = {
    id: `sfx-take-${uniqueTime()}`,
    description,
    duration: store.sfxDuration,
    looping: store.sfxLoop,
    audioPath: null,
    createdAt: new Date(),
  };
  store.setSfxError(null);
  store.addSfxTake(take);
  const projectPath = useProjectStore.getState().currentProject?.path ?? null;
  const { duration: durationSeconds, looping } = take;
  await arrival(take, projectToken(), () =>
    orders.place({ id: take.id, projectPath, take }, (about) =>
      bridge()!.composeSfxGenerate({ description, durationSeconds, looping }, about),
    ),
  );
}

const orders = paidOrders<PaidOrder & { take: SfxTakeRecord }>("qvtr:sfx-orders");

/** Goes on to wait for the sounds that were ordered before the window was reloaded. */
export function followSoundEffects(): () => void {
  for (const order of orders.earlier()) {
    const film = filmOfOrder(order);
    const take = { ...order.take, createdAt: new Date(order.take.createdAt) };
    void inItsFilm(film, () => useComposeStore.getState().addSfxTake(take));
    const ask = (about: ProjectAddress) => bridge()!.composeSfxGenerate({} as never, about);
    void arrival(take, film, () => orders.takeUp(order, ask));
  }
  return () => {};
}

/** A sound is paid for: it waits for its film, where that was closed meanwhile. */
async function arrival(
  take: SfxTakeRecord,
  film: string | null,
  made: () => Promise<Result<{ audioPath: string }>>,
): Promise<void> {
  useComposeStore.getState().setIsSfxLoading(true);
  const answer = await made().catch(failure);
  useComposeStore.getState().setIsSfxLoading(false);
  await inItsFilm(film, () => {
    const { sfxTakes, addSfxTake, updateSfxTake, removeSfxTake, setSfxError } = useComposeStore.getState();
    if (!answer.success) {
      removeSfxTake(take.id);
      return setSfxError(answer.error || "Generation failed");
    }
    const { audioPath } = answer;
    if (sfxTakes.some(({ id }) => id === take.id)) updateSfxTake(take.id, { audioPath });
    else addSfxTake({ ...take, audioPath });
    void runAutosave("paid-sound");
  });
}
