import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import { useCastStore } from "../../stores/cast.ts";

/** "Export": the actor with face, views and voice, as the file that "Import Actor" opens. */
export async function exportActor(actorId: string): Promise<void> {
  const actor = useCastStore.getState().actors.find(({ id }) => id === actorId);
  if (!actor) return;
  const answer = await bridge()!.actorExportZip({ actor }).catch(failure);
  if (!answer.success && !answer.canceled) void tellUser("The actor can't be exported.", answer.error);
}
