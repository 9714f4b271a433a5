import type { SfxTakeRecord } from "../../common/compose/takes.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { bridge } from "../bridge.ts";
import { withDate } from "../film/cut-in-stores.ts";
import type { TakeIn } from "../film/follow-orders.ts";
import { placeOrder } from "../film/place-order.ts";
import { useComposeStore } from "../stores/compose.ts";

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
  const { duration: durationSeconds, looping } = take;
  await placeOrder({ kind: "sound", place: "film", about: { take } }, (about) =>
    bridge()!.composeSfxGenerate({ description, durationSeconds, looping }, about),
  );
}

export const takeInSound: TakeIn<"sound"> = ({ about, answer }) => {
  const { sfxTakes, addSfxTake, updateSfxTake, removeSfxTake } = useComposeStore.getState();
  const { take } = about;
  const known = sfxTakes.find(({ id }) => id === take.id);
  if (answer?.success) {
    const { audioPath } = answer;
    if (!known) addSfxTake({ ...withDate(take), audioPath });
    else if (!known.audioPath) updateSfxTake(take.id, { audioPath });
  } else if (answer) removeSfxTake(take.id);
  return { text: "Among the sound effects", room: "compose" };
};
