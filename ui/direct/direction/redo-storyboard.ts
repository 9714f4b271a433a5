import type { StoryboardRequest } from "../../../bridge/contracts/stills.ts";
import type { StudioBridge } from "../../../bridge/contracts.ts";
import { sceneKey } from "../../../common/continuity.ts";
import { buildCharacterPackages } from "../../../common/direct/scene-cast.ts";
import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { newId } from "../../../common/identifiers.ts";
import type { ProjectAddress } from "../../../common/project.ts";
import { failure, messageOf } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { filmOfOrder, type PaidOrder, paidOrders } from "../../film/paid-orders.ts";
import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { filmRecords } from "../film-records.ts";

interface StoryboardOrder extends PaidOrder {
  sceneNumber: number;
  direction: string;
}

const orders = paidOrders<StoryboardOrder>("qvtr:storyboard-orders");

/** The storyboards that are being made, of whatever film. */
const useStoryboards = createStore<{ inWork: (StoryboardOrder & { film: string | null })[] }>(() => ({
  inWork: [],
}));

export function useIsPlannedAnew(sceneNumber: number): boolean {
  const film = useProjectStore((state) => state.currentProject?.id ?? null);
  return useStoryboards(({ inWork }) =>
    inWork.some((order) => order.film === film && order.sceneNumber === sceneNumber),
  );
}

/** Plans the scene anew from a direction, as the storyboard that is in use from then on. It fails with words for the
 *  film-maker. */
export async function redoStoryboard(sceneNumber: number, direction: string): Promise<void> {
  const film = filmRecords();
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  if (!scene) return;
  const key = sceneKey(sceneNumber);
  const record = film.sceneContinuity[key];
  const { currentProject, contentMode, animationStyleId, customAnimationStyle } = useProjectStore.getState();
  const { aspectRatio, directingStyle, lookStyleCustom, lookStyle } = currentProject?.settings ?? {};
  const animationStyle = contentMode === "animation" && (customAnimationStyle || animationStyleId);

  const projectPath = currentProject?.path ?? null;
  const order = { id: newId("storyboard"), projectPath, sceneNumber, direction };
  const request: StoryboardRequest = {
    ...{ sceneKey: key, sceneNumber, sceneHeading: scene.heading, contentMode },
    scriptContent: getSceneElements(film.screenplay, sceneNumber)
      .map(({ text }) => text)
      .join("\n"),
    actors: buildCharacterPackages(film, scene).map(
      ({ characterId, characterName, actor, sceneWardrobe }) => ({
        actorName: actor?.name ?? characterName,
        physicalDescription:
          actor?.appearance || film.characters.find(({ id }) => id === characterId)?.description || "",
        wardrobeDescription: sceneWardrobe?.description ?? "",
        styledHeadshotPath: actor?.headshotPath ?? "",
      }),
    ),
    locationDescription: record?.locationDescription || scene.location,
    styleDescription: animationStyle || directingStyle || lookStyleCustom || lookStyle || "",
    targetAspectRatio: aspectRatio || "16:9",
    ...{ notes: direction, newDirection: direction },
    previousFrameDescs: (record?.storyboard?.frames ?? []).map(({ scriptBeat = "", description = "" }) => ({
      scriptBeat,
      description,
    })),
  };
  await arrival(order, projectToken(), () =>
    orders.place(order, (about) => bridge()!.generateStoryboard(request, about)),
  );
}

/** Goes on to wait for what was ordered before the window was reloaded. */
export function followStoryboards(): () => void {
  for (const order of orders.earlier()) {
    const ask = (about: ProjectAddress) => bridge()!.generateStoryboard({} as never, about);
    arrival(order, filmOfOrder(order), () => orders.takeUp(order, ask)).catch((error) =>
      console.warn("[director] A storyboard did not come:", messageOf(error)),
    );
  }
  return () => {};
}

/** The frames are paid for: they wait for their film, where that was closed meanwhile. */
async function arrival(
  order: StoryboardOrder,
  film: string | null,
  painted: () => ReturnType<StudioBridge["generateStoryboard"]>,
): Promise<void> {
  const { id, sceneNumber, direction } = order;
  useStoryboards.setState(({ inWork }) => ({ inWork: [...inWork, { ...order, film }] }));
  const answer = await painted().catch(failure);
  useStoryboards.setState(({ inWork }) => ({ inWork: inWork.filter((other) => other.id !== id) }));
  if (!answer.success) throw new Error(answer.error || "The storyboard could not be made.");

  const generatedAt = new Date().toISOString();
  const frames = answer.frames.map(({ index, path, scriptBeat, description }) => ({
    ...{ index, imagePath: path, scriptBeat, description, isActive: true, generatedAt },
  }));
  await inItsFilm(film, () =>
    useProjectStore.getState().addStoryboardToActiveAnchor(sceneKey(sceneNumber), {
      ...{ frames, chunkCount: answer.chunkCount, planCached: true, skipForPipeline: false },
      ...{ generatedAt, notes: direction },
    }),
  );
}
