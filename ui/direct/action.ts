import { sceneKey } from "../../common/continuity.ts";
import { estimateSeedanceSceneCost } from "../../common/direct/engine-choice.ts";
import type { FilmRecords } from "../../common/direct/film-records.ts";
import { describePlace } from "../../common/direct/prepare-scene.ts";
import type { CoverageMode, DirectorRequest, StyleContext } from "../../common/direct/request.ts";
import { buildCharacterPackages } from "../../common/direct/scene-cast.ts";
import { getSceneElements } from "../../common/direct/scene-elements.ts";
import { maxSceneLengthSecs, minSceneLengthSecs } from "../../common/direct/scene-length.ts";
import { chunksIn, dialogueOverflow, spokenInScene } from "../../common/direct/spoken-in-scene.ts";
import { getLookPreset } from "../../common/looks/look-presets.ts";
import { defaultVideoModel } from "../../common/video-models.ts";
import { bridge } from "../bridge.ts";
import { takeInLastWords } from "../film/film-record.ts";
import { tellUser } from "../kit/ask.tsx";
import { useProjectStore } from "../stores/project.ts";
import { useScreenplayStore } from "../stores/screenplay.ts";
import { useTakesStore } from "../stores/takes.ts";
import { filmRecords } from "./film-records.ts";
import { endPipeline } from "./follow-run.ts";
import { type Action, forgetFailure, type RenderConfirmRequest, useDirectRoom } from "./room-state.ts";
import { engineOf, lengthOf, packScenes, sum } from "./scene-request.ts";
import { presentRun, startRun, whileStarting } from "./start-run.ts";
import { takesIn } from "./takes/scene-takes.ts";

/** ACTION: films a scene, and with it those that are queued. What is said in them must fit, and the film-maker agrees to
 *  the price first. */
export async function runAction(action: Action): Promise<void> {
  if (action.plan && !action.plan.chunks?.length) {
    useDirectRoom.setState({ localError: "This take has no saved plan to re-render from." });
    return;
  }
  takeInLastWords();
  const scenes = scenesOf(action);
  if (scenes.length === 0 || isTooMuchSaid(action, scenes)) return;
  const question = await whileStarting(async () => {
    const running = await presentRun();
    if (running) throw new Error(running);
    return priceOf(action, scenes);
  });
  // It was asked about a scene that nobody looks at any more.
  if (!question || useProjectStore.getState().selectedSceneNumber !== action.sceneNumber) return;
  if (question.isAsked) useDirectRoom.setState({ renderConfirm: question });
  else await film(action);
}

/** The film-maker agrees to the price. */
export async function agreeToPrice(): Promise<void> {
  const { renderConfirm } = useDirectRoom.getState();
  if (!renderConfirm) return;
  const { action, secs } = renderConfirm;
  useDirectRoom.setState({ renderConfirm: null });
  if (!action.plan) {
    useProjectStore.getState().setSceneDurationSecs(sceneKey(action.sceneNumber), secs);
    // It may have been made too short for its dialogue.
    if (isTooMuchSaid(action, scenesOf(action))) return;
  }
  await film(action);
}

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

/** The scenes that a press of ACTION films as one take, each once. */
function scenesOf({ sceneNumber, notes, plan }: Action): number[] {
  const isAlone = plan || notes?.singleSceneOnly;
  const queue = isAlone ? [] : useScreenplayStore.getState().chainedSceneNumbers;
  const { scenes } = filmRecords();
  return [...new Set([sceneNumber, ...queue])].filter((wanted) =>
    scenes.some(({ number }) => number === wanted),
  );
}

/** Each scene must hold its own dialogue. The first one that doesn't is named, and can be made longer. */
function isTooMuchSaid(action: Action, scenes: number[]): boolean {
  forgetFailure();
  if (action.plan) return false;
  const { screenplay } = filmRecords();
  for (const sceneNumber of scenes) {
    const secs = lengthOf(sceneNumber);
    const lines = spokenInScene(getSceneElements(screenplay, sceneNumber));
    const overflow = dialogueOverflow(lines, secs);
    if (!overflow) continue;
    console.warn(`[preflight] dialogue overflow in scene ${sceneNumber}: ${lines.length} lines at ${secs}s`);
    useDirectRoom.setState({ dialogueOverflow: { ...overflow, action, sceneNumber, secs } });
    return true;
  }
  return false;
}

/** How long the take would be, in how many stretches, and how often it is filmed. */
function figuresOf(action: Action, scenes: number[], chosen?: number) {
  const { sceneNumber, plan } = action;
  const planned = plan ? plan.totalDuration : lengthOf(sceneNumber);
  const secs = chosen ?? Math.min(maxSceneLengthSecs, Math.max(minSceneLengthSecs, planned));
  const lengths = plan ? [planned] : [secs, ...scenes.slice(1).map(lengthOf)];
  return {
    secs,
    plannedDurationSecs: sum(lengths),
    chunkCount: plan ? plan.chunks.length : sum(lengths.map(chunksIn)),
    takeCount: coverageOf(action) ? 3 : 1,
  };
}

/** The price of what a press of ACTION would film, and whether the film-maker wants to be asked. */
async function priceOf(action: Action, scenes: number[], chosen?: number): Promise<RenderConfirmRequest> {
  const figures = figuresOf(action, scenes, chosen);
  const { plannedDurationSecs, takeCount } = figures;
  const question = { ...figures, action, sceneNumbers: scenes, isReestimating: false };
  const engine = engineFor(action);
  if (engine.engine === "seedance25") {
    const aspect = useProjectStore.getState().currentProject?.settings.aspectRatio;
    const price = estimateSeedanceSceneCost(engine.seedanceSettings, aspect, plannedDurationSecs);
    return { ...question, chunkCount: 1, unit: "take", estimatedCost: price * takeCount, isAsked: true };
  }
  const answer = await bridge()?.estimateRenderCost({
    videoModel: engine.videoModel,
    sceneDurationSecs: plannedDurationSecs,
    generateAudio: true,
  });
  if (!answer?.success) throw new Error(answer?.error || "Could not estimate render cost — not rendering.");
  return {
    ...{ ...question, unit: answer.unit, isAsked: answer.confirmRequired },
    estimatedCost: answer.estimatedCost * takeCount,
  };
}

/** Saved plans are Kling's. */
function engineFor({ sceneNumber, plan }: Action) {
  const { sceneRenderModel } = useProjectStore.getState();
  return plan
    ? { engine: "kling" as const, videoModel: sceneRenderModel || defaultVideoModel }
    : engineOf(sceneNumber);
}

async function film(action: Action): Promise<void> {
  const { sceneNumber, notes, plan } = action;
  await startRun(() => {
    const { request, context } = packScenes(scenesOf(action));
    const directorNotes = notesFor(action);
    const lastTake = takesIn(sceneNumber, useTakesStore.getState().takes).at(-1)?.metadata;
    const rating = lastTake?.rating;
    const { seedanceSettings, ...ofScene } = request;
    return {
      request: {
        ...ofScene,
        ...engineFor(action),
        directorNotes,
        previousTakeNotes: lastTake?.notesBeforeTake,
        previousTakeRating: rating && rating !== "unrated" ? rating : undefined,
        styleContext: withSceneStyle(request),
        precomputedPlan: plan,
        coverageMode: coverageOf(action),
        ...(plan && { targetSceneDuration: plan.totalDuration, maxChunks: plan.chunks.length }),
      },
      context: { ...context, directorNotes, notes },
    };
  });
}

/** The direction of this press, and the words for the departments. */
function notesFor({ notes }: Action): string | undefined {
  const direction = notes?.directorNotes ?? useDirectRoom.getState().directionNotes;
  const { castNotes, dpNotes, setNotes } = notes ?? {};
  const parts = [
    direction,
    castNotes && `Cast: ${castNotes}`,
    dpNotes && `DP: ${dpNotes}`,
    setNotes && `Set: ${setNotes}`,
  ];
  return parts.filter(Boolean).join(". ") || undefined;
}

/** The look that the scene has of its own, over that of the film. */
function withSceneStyle({ styleContext = {}, sceneContinuityPacket }: DirectorRequest): StyleContext {
  const own = sceneContinuityPacket?.styleOverride;
  if (!own || styleContext.contentMode === "animation") return styleContext;
  const look = getLookPreset(own.lookStyle);
  const name = look?.contentMode === "live-action" ? look.name.replace("-", " ") : "";
  const style = [name, own.customDescription?.trim()].filter(Boolean).join(". ");
  return {
    ...styleContext,
    ...(style && { directingStyle: style }),
    ...(own.personalStyle && { personalStyle: own.personalStyle }),
  };
}

/** Coverage films the scene from three sides, two of which belong to an actor each. */
function coverageOf({ sceneNumber, plan }: Action): CoverageMode | undefined {
  const [one, other] = coverageCast(filmRecords(), sceneNumber);
  if (plan || !other || !useDirectRoom.getState().coverageEnabled) return undefined;
  return { enabled: true, actor1Name: one!, actor2Name: other };
}

/** The first two actors of a scene; fewer when it hasn't got them. */
export function coverageCast(film: FilmRecords, sceneNumber: number | null): string[] {
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  const names = buildCharacterPackages(film, scene).flatMap(({ actor }) => actor?.name ?? []);
  return [...new Set(names)].slice(0, 2);
}

/** For the assistant, which names scenes as people do and has agreed on the price by itself. How it ended is told to
 *  `onPipelineComplete`. */
export async function runDirectorPipelineForScene(shownNumber: number): Promise<void> {
  const scene = filmRecords().scenes[shownNumber - 1];
  if (!scene) return;
  useProjectStore.getState().setSelectedScene(scene.number);
  const hasBegun = await startRun(() => {
    const { request, context } = packScenes([scene.number]);
    const isFrameUsed = !request.sceneContinuityPacket?.skipOpeningFrame;
    return {
      request: {
        ...request,
        locationContext: describePlace(filmRecords(), scene, "mood"),
        shotDescriptions: undefined,
        preselectedAnchorPath: isFrameUsed ? request.preselectedAnchorPath : undefined,
      },
      // Nothing was typed for it that could go.
      context: { ...context, notes: {} },
    };
  });
  if (hasBegun) return;
  const error = useDirectRoom.getState().localError ?? "Another scene is being started.";
  endPipeline({ success: false, error });
  void tellUser(error);
}
