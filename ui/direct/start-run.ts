import type { DirectorRequest } from "../../common/direct/request.ts";
import { messageOf } from "../../common/result.ts";
import { sceneName } from "../../common/screenplay/scene-numbers.ts";
import { accessToken } from "../access-token.ts";
import { bridge } from "../bridge.ts";
import { filmSettled } from "../film/film-commands.ts";
import { takeInLastWords } from "../film/film-record.ts";
import { flushProject } from "../film/save-film.ts";
import { useDirectRunStore } from "../stores/direct-run.ts";
import { projectToken } from "../stores/film.ts";
import { useProductionStore } from "../stores/production.ts";
import { filmName, isOpenFilm, takeUpRun } from "./follow-run.ts";
import { useCurrentRun, useDirectRoom } from "./room-state.ts";
import { type RunContext, rememberRun } from "./run-context.ts";
import { howItWasOrdered } from "./takes/record-take.ts";

export interface RunOrder {
  request: DirectorRequest;
  /** All but the film, which is the one that is open now. */
  context: Omit<RunContext, "film">;
}

/** The only way to begin a render. It costs money, so there is one at a time: a second press does nothing, and as long as
 *  something is filmed that run is shown again. Scene and film are those of the press, whatever is opened meanwhile.
 *  Answers whether it has begun. */
export async function startRun(pack: () => RunOrder): Promise<boolean> {
  const hasBegun = await whileStarting(async () => {
    const film = projectToken();
    takeInLastWords();
    const { request, context } = pack();
    // The take belongs to a scene of the stored film. Were that scene's number lost, its take would be too.
    const { saved, error = "" } = await flushProject({ mayAsk: false });
    if (!saved) throw new Error(`The film could not be saved, so nothing was filmed. ${error}`.trim());
    // The main process films in the user's name.
    await accessToken();
    const running = await currentRun();
    if (running) throw new Error(running);
    // It films for the film that it has open.
    await filmSettled();
    if (film !== projectToken()) return false;

    rememberRun({ ...context, film });
    const { startActionGeneration, setVoiceWarning } = useDirectRunStore.getState();
    startActionGeneration(context.sceneNumber);
    setVoiceWarning(null);
    useCurrentRun.setState({
      isPickup: context.pickupPrompt !== undefined,
      otherFilm: null,
      openingFrame: null,
      coverageProgress: null,
    });
    const sent = { ...request, ordered: howItWasOrdered(context) };
    if (request.isPickupShot) bridge()?.pickupShot(sent);
    else bridge()?.startDirectorPipeline(sent);
    await confirmStart(request);
    return true;
  });
  return hasBegun ?? false;
}

/** A late clip of an earlier run may have come first. Then the main process films nothing, and nobody would hear of it. */
async function confirmStart({ sceneNumber, sceneHeading }: DirectorRequest): Promise<void> {
  const run = await bridge()?.getPipelineState();
  if (!run?.isRunning || (run.sceneNumber === sceneNumber && run.sceneHeading === sceneHeading)) return;
  rememberRun(null);
  useDirectRunStore.getState().clearActionGeneration();
  throw new Error((await currentRun()) ?? "Nothing was filmed. Press ACTION again.");
}

/** For what comes before anything is filmed. Meanwhile no other press counts; why it failed stands where ACTION is. */
export async function whileStarting<Answer>(begin: () => Promise<Answer>): Promise<Answer | undefined> {
  if (useCurrentRun.getState().isStarting) return undefined;
  const film = projectToken();
  useCurrentRun.setState({ isStarting: true });
  useDirectRoom.setState({ localError: null });
  try {
    return await begin();
  } catch (error) {
    console.error("[director] Pipeline start error:", error);
    if (film === projectToken())
      useDirectRoom.setState({ localError: messageOf(error) || "Unexpected error" });
    return undefined;
  } finally {
    useCurrentRun.setState({ isStarting: false });
  }
}

/** Says what is being filmed, and shows it again; null when nothing is. */
export async function currentRun(): Promise<string | null> {
  const run = await takeUpRun();
  if (!run?.isRunning) return null;
  const { sceneNumber, sceneHeading } = run;
  const { scenes } = useProductionStore.getState();
  const name = !isOpenFilm(run)
    ? filmName(run)
    : sceneNumber && sceneNumber > 0
      ? sceneName(scenes, sceneNumber, sceneHeading)
      : "A pickup shot";
  return `${name} is still being filmed.`;
}
