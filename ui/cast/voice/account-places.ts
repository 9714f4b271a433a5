import { newId } from "../../../common/identifiers.ts";
import type { ProjectAddress } from "../../../common/project.ts";
import { failure, type Result } from "../../../common/result.ts";
import type { VoiceResult } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { asOrder, forgetOrders } from "../../film/actor-orders.ts";
import { useCastStore } from "../../stores/cast.ts";
import type { Creation } from "../create/creation.ts";

/** Has the voice service keep a voice. One that the window doesn't live to hear of leaves the account again. */
export async function takePlace<Fields extends object>(
  ask: (order: ProjectAddress) => Promise<Result<Fields>>,
): Promise<Result<Fields>> {
  const order = newId("voice");
  const saved = await ask(asOrder("clone", order, order)).catch(failure);
  // At once: a window that is loaded anew would take it for one of which nobody knows.
  forgetOrders([order]);
  return saved;
}

/** A designed voice speaks other lines only after it was saved in the user's account, which has few places: ten in a
 *  small plan. What was saved for a try leaves again. */

export async function saveDesignedVoice(
  creation: Creation,
  voice: { name: string; description: string; generatedVoiceId: string },
): Promise<Result<VoiceResult>> {
  // Without an actor's id: two actors would share the folder, and one sample.
  const saved = await takePlace((order) => bridge()!.voiceSaveDesigned(voice, order));
  if (saved.success) creation.savedVoiceIds.add(saved.voiceId);
  if (creation.isOver) dropUnusedVoices(creation);
  return saved;
}

/** Deletes what this creation saved, but for the voices that an actor has, or the panel while it goes on. The service
 *  may give one voice the same id twice, so ids decide and nothing else. */
export function dropUnusedVoices(creation: Creation): void {
  const { tried, accepted } = creation.voice.getState();
  const own = creation.isOver ? [] : [tried, accepted];
  const inUse = new Set([...own, ...useCastStore.getState().actors].map((who) => who?.voiceId));
  for (const voiceId of creation.savedVoiceIds) {
    if (inUse.has(voiceId)) continue;
    creation.savedVoiceIds.delete(voiceId);
    void bridge()
      ?.voiceDelete({ voiceId })
      .catch(() => {});
  }
}
