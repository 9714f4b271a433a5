import { sceneCost } from "../../common/direct/engine-choice.ts";
import type { FilmRecords } from "../../common/direct/film-records.ts";
import type { CoverageMode } from "../../common/direct/request.ts";
import { buildCharacterPackages } from "../../common/direct/scene-cast.ts";
import { askedLength } from "../../common/direct/scene-length.ts";
import { chunksIn } from "../../common/direct/spoken-in-scene.ts";
import { sum } from "../../common/sum.ts";
import { defaultVideoModel } from "../../common/video-models.ts";
import { bridge } from "../bridge.ts";
import { useMarkup } from "../stores/markup.ts";
import { useProjectStore } from "../stores/project.ts";
import { filmRecords } from "./film-records.ts";
import { type Action, type RenderConfirmRequest, useDirectRoom } from "./room-state.ts";
import { engineOf, lengthOf, packScenes } from "./scene-request.ts";

/** Another length is looked at before agreeing. The figures follow at once, the price as soon as it is known. */
export async function changeAskedLength(secs: number): Promise<void> {
  const { renderConfirm } = useDirectRoom.getState();
  if (!renderConfirm) return;
  const { action, sceneNumbers } = renderConfirm;
  const asked = { ...renderConfirm, ...figuresOf(action, sceneNumbers, secs), isReestimating: true };
  useDirectRoom.setState({ renderConfirm: asked });
  const question = await priceOf(action, sceneNumbers, secs).catch(() => asked);
  // Closed, or moved on, meanwhile.
  if (useDirectRoom.getState().renderConfirm !== asked) return;
  useDirectRoom.setState({ renderConfirm: { ...question, isReestimating: false } });
}

/** How long the take would be, in how many stretches, and how often it is filmed. */
function figuresOf(action: Action, scenes: number[], chosen?: number) {
  const { sceneNumber, plan } = action;
  const planned = plan ? plan.totalDuration : lengthOf(sceneNumber);
  const secs = chosen ?? askedLength(planned);
  const lengths = plan ? [planned] : [secs, ...scenes.slice(1).map(lengthOf)];
  return {
    secs,
    plannedDurationSecs: sum(lengths),
    chunkCount: plan ? plan.chunks.length : sum(lengths.map(chunksIn)),
    takeCount: coverageOf(action) ? takesOfCoverage : 1,
  };
}

/** The price of what a press of ACTION would film, and whether the film-maker wants to be asked. */
export async function priceOf(
  action: Action,
  scenes: number[],
  chosen?: number,
): Promise<RenderConfirmRequest> {
  const figures = figuresOf(action, scenes, chosen);
  const { plannedDurationSecs, takeCount } = figures;
  const question = { ...figures, action, sceneNumbers: scenes, isReestimating: false };
  const engine = engineFor(action);
  const askBesides = () => {
    const take = { precomputedPlan: action.plan, coverageMode: coverageOf(action), ...action.single };
    return bridge()?.besidesFilming({ ...packScenes(scenes), ...engine, ...take });
  };
  if (engine.engine === "seedance25") {
    const aspect = useProjectStore.getState().currentProject?.settings.aspectRatio;
    const cost = sceneCost(engine, plannedDurationSecs, aspect, useMarkup.getState());
    const estimatedCost = cost.estimatedCost * takeCount;
    const about = { chunkCount: cost.chunkCount, unit: "take" as const, estimatedCost, isAsked: true };
    return { ...question, ...about, besides: await askBesides() };
  }
  const [answer, besides] = await Promise.all([
    bridge()?.estimateRenderCost({
      videoModel: engine.videoModel,
      sceneDurationSecs: plannedDurationSecs,
      generateAudio: true,
    }),
    askBesides(),
  ]);
  if (!answer?.success) throw new Error(answer?.error || "Could not estimate render cost — not rendering.");
  // Whoever is never asked about the price still hears that an actor would be filmed with any face.
  const isFaceless = [besides?.faceless, besides?.lostPhotos].some((names) => names?.length);
  return {
    ...{ ...question, unit: answer.unit, isAsked: answer.confirmRequired || isFaceless },
    besides,
    estimatedCost: answer.estimatedCost * takeCount,
  };
}

/** Saved plans are Kling's. */
export function engineFor({ sceneNumber, plan }: Action) {
  const { sceneRenderModel } = useProjectStore.getState();
  return plan
    ? { engine: "kling" as const, videoModel: sceneRenderModel || defaultVideoModel }
    : engineOf(sceneNumber);
}

/** The whole scene, and each of two actors. */
export const takesOfCoverage = 3;

/** Coverage films the scene from three sides, two of which belong to an actor each. */
export function coverageOf({ sceneNumber, plan, isPlannedAnew, single }: Action): CoverageMode | undefined {
  const [one, other] = coverageCast(filmRecords(), sceneNumber);
  if (plan || isPlannedAnew || single || !other || !useDirectRoom.getState().coverageEnabled)
    return undefined;
  return { enabled: true, actor1Name: one!, actor2Name: other };
}

/** The first two actors of a scene; fewer when it hasn't got them. */
export function coverageCast(film: FilmRecords, sceneNumber: number | null): string[] {
  return actorsIn(film, sceneNumber).slice(0, 2);
}

/** What a coverage shows. Whoever pays for it hears which of more than two actors are seen alone. */
export function coverageInWords(film: FilmRecords, sceneNumber: number): string {
  const [one, other, ...others] = actorsIn(film, sceneNumber);
  return `master + single on ${others.length > 0 ? `${one} and ${other}` : "each actor"}`;
}

function actorsIn(film: FilmRecords, sceneNumber: number | null): string[] {
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  const names = buildCharacterPackages(film, scene).flatMap(({ actor }) => actor?.name ?? []);
  return [...new Set(names)];
}

/** The roles in the scenes that nobody plays. A role that got another name in the script is one of them again, and would
 *  be filmed with any face. */
export function uncastRoles(sceneNumbers: readonly number[]): string[] {
  const film = filmRecords();
  const scenes = film.scenes.filter(({ number }) => sceneNumbers.includes(number));
  const roles = scenes.flatMap((scene) => buildCharacterPackages(film, scene));
  return [...new Set(roles.flatMap(({ actor, characterName }) => (actor ? [] : characterName)))];
}
