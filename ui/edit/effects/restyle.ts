import type { RestyleRequest } from "../../../bridge/contracts/edit.ts";
import { type EffectQueueItem, pictureOfClip } from "../../../common/edit/effect-queue.ts";
import type { Order, OrderKinds } from "../../../common/orders.ts";
import { dayOf } from "../../../common/words.ts";
import { accessToken } from "../../access-token.ts";
import { bridge } from "../../bridge.ts";
import { forgetOrder, ordersOf, placeOrder, type TakeIn, useOrdersOf } from "../../film/orders.ts";
import { keepRestyledClip } from "../../film/restyled-clips.ts";
import { endStep } from "../../film/save-film.ts";
import { durationOf } from "../../media/sound-file.ts";
import { createStore } from "../../stores/create-store.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { useProjectStore } from "../../stores/project.ts";
import { type RestylePreset, restylePresets } from "./restyle-presets.ts";

/** What the panel has taken over, and what was chosen for it. */
interface Choice {
  /** The first to be filmed again. */
  clip: EffectQueueItem | null;
  queue: readonly EffectQueueItem[];
  presetId: string | null;
  custom: string;
  /** Of the last batch. */
  succeeded: number;
  problems: readonly string[];
}

const nothing: Choice = { clip: null, queue: [], presetId: null, custom: "", succeeded: 0, problems: [] };

/** Each film has its own. */
const useFilms = createStore<{ films: Readonly<Record<string, Choice>> }>(() => ({ films: {} }));

const choiceIn = (film: string | null) => useFilms.getState().films[film ?? ""] ?? nothing;

export interface Effects extends Choice {
  isRunning: boolean;
  /** Clips of the batch that runs. */
  total: number;
  processed: number;
  /** Those of which only the result is waited for. */
  late: readonly Order<"restyle">[];
}

export function useEffects(): Effects {
  const film = useProjectStore((state) => state.currentProject?.id);
  const choice = useFilms((state) => state.films[film ?? ""] ?? nothing);
  const { inWork, failed } = useOrdersOf("restyle");
  const late = inWork.filter(({ isLate }) => isLate);
  const problems = [...choice.problems, ...failed.map(problemOf)];
  const running = inWork.find(({ isLate }) => !isLate)?.about;
  if (!running) return { ...choice, problems, late, isRunning: false, total: 0, processed: 0 };
  const { clip = null, rest: queue, total, presetId, custom } = running;
  const processed = total - queue.length - 1;
  return { ...choice, clip, queue, presetId, custom, problems, late, isRunning: true, total, processed };
}

export function changeEffects(change: Partial<Choice>, film = projectToken()): void {
  useFilms.setState(({ films }) => ({ films: { ...films, [film ?? ""]: { ...choiceIn(film), ...change } } }));
}

/** Takes over clips to be restyled; without any the panel is empty again. */
export function takeClips([clip, ...queue]: readonly EffectQueueItem[]): void {
  if (isRestyling()) return;
  if (!clip) forgetProblems();
  changeEffects({ ...nothing, clip: clip ?? null, queue });
  if (clip) useMediaBinStore.getState().setSelectedSourceClip(clip.id);
}

function isRestyling(): boolean {
  return ordersOf("restyle").inWork.some(({ isLate }) => !isLate);
}

export function forgetProblems(): void {
  changeEffects({ problems: [] });
  for (const order of ordersOf("restyle").failed) forgetOrder(order);
}

export function promptOf({ presetId, custom }: Pick<Effects, "presetId" | "custom">): string {
  return [presetOf(presetId)?.prompt, custom.trim()].filter(Boolean).join(" ");
}

export function presetOf(id: string | null): RestylePreset | undefined {
  return restylePresets.find((preset) => preset.id === id);
}

/** Orders the clips one after the other, all in the same words. */
export async function applyEffect(): Promise<void> {
  const { clip, queue: rest, presetId, custom } = choiceIn(projectToken());
  if (!clip || isRestyling() || !promptOf({ presetId, custom })) return;
  forgetProblems();
  changeEffects({ succeeded: 0 });
  await restyleEffectClip({ clip, rest, presetId, custom, total: rest.length + 1 });
}

type Batch = OrderKinds["restyle"]["about"];

async function restyleEffectClip(about: Batch & { clip: EffectQueueItem }): Promise<void> {
  const { clip, rest: queue } = about;
  const film = projectToken();
  const request: RestyleRequest = {
    videoPath: clip.filePath,
    part: clip.part,
    prompt: promptOf(about),
    duration: Math.min(15, Math.max(5, Math.round(clip.duration))),
    aspectRatio: sentAspect(useProjectStore.getState().currentProject?.settings.aspectRatio),
  };
  showInPlaceOf(choiceIn(film).clip, clip.id);
  changeEffects({ clip, queue: [] }, film);
  const order = { kind: "restyle", place: pictureOfClip(clip), about } as const;
  const answer = await placeOrder(order, async (address) => {
    // It is filmed in the user's name.
    await accessToken();
    return bridge()!.klingSrestyleClip(request, address);
  });
  if (!answer.success && answer.canceled) changeEffects({ queue }, film);
  // One that comes late keeps none of the others back.
  const late = ordersOf("restyle").inWork.find(({ place, isLate }) => isLate && place === order.place);
  if (late) letWait(late, queue);
}

function sentAspect(aspect: string | undefined): RestyleRequest["aspectRatio"] {
  return aspect === "9:16" || aspect === "1:1" ? aspect : "16:9";
}

export const takeInRestyle: TakeIn<"restyle"> = (order, wasAway) => {
  const { clip, rest, ...batch } = order.about;
  const videoPath = order.answer?.success && order.answer.videoPath;
  if (videoPath) {
    const id = keepClip(videoPath, order.about);
    if (!wasAway) {
      showInPlaceOf(clip ?? null, id);
      changeEffects({ succeeded: choiceIn(projectToken()).succeeded + 1 });
    }
  }
  const [next, ...others] = rest;
  if (wasAway) letWait(order, videoPath || !clip ? rest : [clip, ...rest]);
  else if (next) {
    if (!videoPath) {
      changeEffects({ problems: [...choiceIn(projectToken()).problems, problemOf(order)] });
      forgetOrder(order);
    }
    void restyleEffectClip({ ...batch, clip: next, rest: others });
  }
  return { text: videoPath ? "In the Clip Bin" : (clip?.name ?? "In Edit"), room: "edit" };
};

function problemOf({ about: { clip }, answer }: Order<"restyle">): string {
  return [clip?.name, answer?.success === false && answer.error].filter(Boolean).join(": ");
}

function keepClip(filePath: string, { clip, presetId }: Batch): string {
  const name = clip
    ? `${clip.name} — ${presetOf(presetId)?.label ?? "Custom"}`
    : `Restyled ${dayOf(Date.now())}`;
  const film = projectToken();
  void durationOf(filePath).then((duration) => {
    if (!duration) return;
    ifSameProject(film, () => {
      keepRestyledClip({ name, filePath, duration });
      // The order is open until all of it is on the disk.
      endStep();
    });
  });
  return keepRestyledClip({ name, filePath, duration: clip?.duration ?? 0 });
}

/** Nothing is ordered while nobody looks: what is left of the batch waits in the panel for another press. */
function letWait({ id, place, about }: Order<"restyle">, left: readonly EffectQueueItem[]): void {
  const { inWork, failed } = ordersOf("restyle");
  // A window that died may have ordered the next one already.
  const others = [...inWork, ...failed].filter((order) => order.id !== id).map((order) => order.place);
  const [next, ...queue] = left.filter((clip) => !others.includes(pictureOfClip(clip)));
  const { presetId, custom } = about;
  const present = choiceIn(projectToken()).clip;
  const isFree = present === null || pictureOfClip(present) === place;
  if (next && isFree) changeEffects({ clip: next, queue, presetId, custom });
}

/** Whoever looks at another clip meanwhile, and perhaps marks it, keeps it. */
function showInPlaceOf(clip: EffectQueueItem | null, id: string): void {
  const { selectedSourceClipId, setSelectedSourceClip } = useMediaBinStore.getState();
  if (selectedSourceClipId === null || selectedSourceClipId === clip?.id) setSelectedSourceClip(id);
}
