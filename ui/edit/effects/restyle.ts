import type { RestyleRequest } from "../../../bridge/contracts/edit.ts";
import { newId } from "../../../common/identifiers.ts";
import { failure, type Result } from "../../../common/result.ts";
import { accessToken } from "../../access-token.ts";
import { bridge } from "../../bridge.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { keepRestyledClip } from "../../film/restyled-clips.ts";
import { remembered } from "../../kit/remembered.ts";
import { durationOf } from "../../media/sound-file.ts";
import { createStore } from "../../stores/create-store.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { type EffectQueueItem, useMediaBinStore } from "../../stores/media-bin.ts";
import { useProjectStore } from "../../stores/project.ts";
import { type RestylePreset, restylePresets } from "./restyle-presets.ts";

/** Clips that are filmed again in another light, weather or style. Each is paid for, so a batch goes on whatever room is
 *  looked at, and a reloaded window goes on to wait for the clip that was ordered. */
export interface Effects {
  /** The one at work, or the first to be. */
  clip: EffectQueueItem | null;
  queue: readonly EffectQueueItem[];
  presetId: RestylePreset["id"] | null;
  custom: string;
  isRunning: boolean;
  /** Clips of the batch that runs, or ran last. */
  total: number;
  processed: number;
  succeeded: number;
  /** Why the others of it did not come. */
  problems: readonly string[];
}

const nothing: Effects = {
  ...{ clip: null, queue: [], presetId: null, custom: "" },
  ...{ isRunning: false, total: 0, processed: 0, succeeded: 0, problems: [] },
};

/** Each film has its own: one may be at work while another is open. */
const useFilms = createStore<{ films: Readonly<Record<string, Effects>> }>(() => ({ films: {} }));

const effectsOf = (film: string | null) => useFilms.getState().films[film ?? ""] ?? nothing;

export function useEffects(): Effects {
  const film = useProjectStore((state) => state.currentProject?.id);
  return useFilms((state) => state.films[film ?? ""] ?? nothing);
}

export function changeEffects(change: Partial<Effects>, film = projectToken()): void {
  useFilms.setState(({ films }) => ({
    films: { ...films, [film ?? ""]: { ...effectsOf(film), ...change } },
  }));
}

/** Takes over clips to be restyled; without any the panel is empty again. */
export function takeClips([clip, ...queue]: readonly EffectQueueItem[]): void {
  if (effectsOf(projectToken()).isRunning) return;
  changeEffects({ ...nothing, clip: clip ?? null, queue });
  if (clip) useMediaBinStore.getState().setSelectedSourceClip(clip.id);
}

export function promptOf({ presetId, custom }: Pick<Effects, "presetId" | "custom">): string {
  return [presetOf(presetId)?.prompt, custom.trim()].filter(Boolean).join(" ");
}

export function presetOf(id: string | null): RestylePreset | undefined {
  return restylePresets.find((preset) => preset.id === id);
}

/** Orders the clips one after the other, all in the same words. */
export async function applyEffect(): Promise<void> {
  const film = projectToken();
  const { clip, queue, isRunning, ...wish } = effectsOf(film);
  const prompt = promptOf(wish);
  if (!clip || isRunning || !prompt) return;
  const batch = [clip, ...queue];
  const begins = { isRunning: true, total: batch.length, processed: 0, succeeded: 0, problems: [] };
  changeEffects({ ...begins, queue: [] }, film);
  for (const [place, each] of batch.entries()) {
    if (projectToken() !== film) {
      // Nothing is ordered for a film that nobody looks at. The rest waits there for another press.
      changeEffects({ clip: each, queue: batch.slice(place + 1) }, film);
      break;
    }
    showInPlaceOf(effectsOf(film).clip, each.id);
    changeEffects({ clip: each }, film);
    await restyleEffectClip(each, prompt, presetOf(wish.presetId)?.label ?? "Custom");
    changeEffects({ processed: place + 1 }, film);
  }
  changeEffects({ isRunning: false }, film);
}

interface RestyleOrder {
  id: string;
  film: string | null;
  projectPath: string | null;
  clip: EffectQueueItem;
  /** What the new clip is to be called. */
  name: string;
}

/** The orders that a reloaded window goes on to wait for. */
const kept = remembered<RestyleOrder[]>("qvtr:restyles", []);

async function restyleEffectClip(clip: EffectQueueItem, prompt: string, label: string): Promise<void> {
  const { path: projectPath = null, settings } = useProjectStore.getState().currentProject ?? {};
  const name = `${clip.name} — ${label}`;
  const order = { id: newId("restyle"), film: projectToken(), projectPath, clip, name };
  const request: RestyleRequest = {
    videoPath: clip.filePath,
    part: clip.part,
    prompt,
    duration: Math.min(15, Math.max(5, Math.round(clip.duration))),
    aspectRatio: sentAspect(settings?.aspectRatio),
  };
  await arrival(order, async () => {
    // It is filmed in the user's name.
    await accessToken();
    kept.write([...kept.read(), order]);
    return bridge()!.klingSrestyleClip(request, { projectPath, order: order.id });
  });
}

function sentAspect(aspect: string | undefined): RestyleRequest["aspectRatio"] {
  return aspect === "9:16" || aspect === "1:1" ? aspect : "16:9";
}

async function arrival(
  { id, film, clip, name }: RestyleOrder,
  answered: () => Promise<Result<{ videoPath: string }>>,
): Promise<void> {
  const answer = await answered().catch(failure);
  kept.write(kept.read().filter((order) => order.id !== id));
  if (!answer.success) {
    changeEffects({ problems: [...effectsOf(film).problems, `${clip.name}: ${answer.error}`] }, film);
    return;
  }
  const { videoPath: filePath } = answer;
  const duration = (await durationOf(filePath)) || clip.duration;
  changeEffects({ succeeded: effectsOf(film).succeeded + 1 }, film);
  await inItsFilm(film, () => showInPlaceOf(clip, keepRestyledClip({ name, filePath, duration })));
}

/** Whoever looks at another clip meanwhile, and perhaps marks it, keeps it. */
function showInPlaceOf(clip: EffectQueueItem | null, id: string): void {
  const { selectedSourceClipId, setSelectedSourceClip } = useMediaBinStore.getState();
  if (selectedSourceClipId === null || selectedSourceClipId === clip?.id) setSelectedSourceClip(id);
}

/** Goes on to wait for what was ordered before the window was reloaded. */
export function followRestyles(): () => void {
  for (const order of kept.read()) {
    const { id, projectPath, clip } = order;
    const film = projectPath ? idOfFilmAt(projectPath) : projectToken();
    // This window waits for it already.
    if (effectsOf(film).isRunning) continue;
    changeEffects({ ...nothing, clip, isRunning: true, total: 1 }, film);
    void arrival({ ...order, film }, async () => {
      const answer = await bridge()!.klingSrestyleClip({} as never, {
        projectPath,
        order: id,
        isRepeat: true,
      });
      if (answer.success || !answer.wasCutOff) return answer;
      const comfort = "If the clip was ordered, it comes to the Clip Bin by itself.";
      return { ...answer, error: `${answer.error} ${comfort}` };
    }).then(() => changeEffects({ isRunning: false, processed: 1 }, film));
  }
  return () => {};
}
