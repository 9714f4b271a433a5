import type { SfxTakeRecord } from "../../common/compose/takes.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { messageOf } from "../../common/result.ts";
import { bridge } from "../bridge.ts";
import { inItsFilm } from "../film/in-its-film.ts";
import { useComposeStore } from "../stores/compose.ts";
import { ifSameProject, projectToken } from "../stores/film.ts";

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
  const film = projectToken();
  store.setIsSfxLoading(true);
  store.setSfxError(null);
  store.addSfxTake(take);
  try {
    const { duration: durationSeconds, looping } = take;
    const answer = await bridge()!.composeSfxGenerate({ description, durationSeconds, looping });
    if (!answer.success) throw new Error(answer.error || "Generation failed");
    const { audioPath } = answer;
    // Paid for: it waits for its film, where that was closed meanwhile.
    void inItsFilm(film, () => {
      const { sfxTakes, updateSfxTake, addSfxTake } = useComposeStore.getState();
      if (sfxTakes.some(({ id }) => id === take.id)) updateSfxTake(take.id, { audioPath });
      else addSfxTake({ ...take, audioPath });
    });
  } catch (error) {
    ifSameProject(film, () => {
      const { removeSfxTake, setSfxError } = useComposeStore.getState();
      removeSfxTake(take.id);
      setSfxError(messageOf(error));
    });
  } finally {
    useComposeStore.getState().setIsSfxLoading(false);
  }
}
