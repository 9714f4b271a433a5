import type { RestyleRequest } from "../../../bridge/contracts/edit.ts";
import { type EffectQueueItem, pictureOfClip } from "../../../common/edit/effect-queue.ts";
import type { Order, OrderKinds } from "../../../common/orders.ts";
import type { Result } from "../../../common/result.ts";
import { dayOf } from "../../../common/words.ts";
import { bridge } from "../../bridge.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { forgetOrder, ordersOf, useOrdersOf } from "../../film/orders.ts";
import { placeOrder } from "../../film/place-order.ts";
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
}

const nothing: Choice = { clip: null, queue: [], presetId: null, custom: "", succeeded: 0 };

/** Each film has its own. */
const useFilms = createStore<{ films: Readonly<Record<string, Choice>> }>(() => ({ films: {} }));

const choiceIn = (film: string | null) => useFilms.getState().films[film ?? ""] ?? nothing;

export interface Effects extends Choice {
  /** The clip that is being filmed, and its place in the batch. */
  running?: Restyled;
  /** Those of which only the result is waited for. */
  late: readonly Order<"restyle">[];
  failed: ReturnType<typeof ordersOf<"restyle">>["failed"];
}

type Restyled = OrderKinds["restyle"]["about"];

export function useEffects(): Effects {
  const film = useProjectStore((state) => state.currentProject?.id);
  const choice = useFilms((state) => state.films[film ?? ""] ?? nothing);
  const { inWork, failed } = useOrdersOf("restyle");
  const late = inWork.filter(({ isLate }) => isLate);
  const running = inWork.find(({ isLate }) => !isLate)?.about;
  const { clip = null, presetId, custom } = running ?? choice;
  return { ...choice, clip, presetId, custom, running, late, failed };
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
  ordersOf("restyle").failed.forEach(forgetOrder);
}

export function promptOf({ presetId, custom }: Pick<Effects, "presetId" | "custom">): string {
  return [presetOf(presetId)?.prompt, custom.trim()].filter(Boolean).join(" ");
}

export function presetOf(id: string | null): RestylePreset | undefined {
  return restylePresets.find((preset) => preset.id === id);
}

/** Orders the clips, all in the same words. They are filmed in turn. */
export async function applyEffect(): Promise<void> {
  const film = projectToken();
  const { clip, queue, presetId, custom } = choiceIn(film);
  if (!clip || isRestyling() || !promptOf({ presetId, custom })) return;
  forgetProblems();
  changeEffects({ queue: [], succeeded: 0 });
  const answers = await restyle([clip, ...queue].map((clip) => ({ clip, presetId, custom })));
  if (answers.some((answer) => !answer.success && answer.canceled)) changeEffects({ queue }, film);
}

/** Each in the words in which it was ordered. */
export async function restyle(batch: readonly Omit<Restyled, "at" | "of">[]): Promise<Result[]> {
  return Promise.all(
    batch.flatMap(({ clip, presetId, custom }, index) => {
      if (!clip) return [];
      const request: RestyleRequest = {
        videoPath: clip.filePath,
        part: clip.part,
        prompt: promptOf({ presetId, custom }),
        duration: secondsToPay(clip),
        aspectRatio: sentAspect(useProjectStore.getState().currentProject?.settings.aspectRatio),
      };
      const about = { clip, presetId, custom, at: index + 1, of: batch.length };
      return placeOrder({ kind: "restyle", place: pictureOfClip(clip), about }, (address) =>
        bridge()!.klingSrestyleClip(request, address),
      );
    }),
  );
}

/** Kling films five seconds at least, however short the clip is. */
export function secondsToPay({ duration }: EffectQueueItem): number {
  return Math.min(15, Math.max(5, Math.round(duration)));
}

function sentAspect(aspect: string | undefined): RestyleRequest["aspectRatio"] {
  return aspect === "9:16" || aspect === "1:1" ? aspect : "16:9";
}

export const takeInRestyle: TakeIn<"restyle"> = ({ about, answer }, wasAway) => {
  if (!answer?.success) return { text: about.clip?.name ?? "In Edit", room: "edit" };
  const id = keepClip(answer.videoPath, about);
  if (!wasAway) {
    showInPlaceOf(about.clip, id);
    changeEffects({ succeeded: choiceIn(projectToken()).succeeded + 1 });
  }
  return { text: "In the Clip Bin", room: "edit" };
};

function keepClip(filePath: string, { clip, presetId }: Restyled): string {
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

/** Whoever looks at another clip meanwhile, and perhaps marks it, keeps it. */
function showInPlaceOf(clip: EffectQueueItem | undefined, id: string): void {
  const { selectedSourceClipId, setSelectedSourceClip } = useMediaBinStore.getState();
  if (selectedSourceClipId === null || selectedSourceClipId === clip?.id) setSelectedSourceClip(id);
}
