import type { StoryboardRequest } from "../../../bridge/contracts/stills.ts";
import { sceneKey } from "../../../common/continuity.ts";
import type { PaintedStoryboard } from "../../../common/direct/painted-storyboard.ts";
import { buildCharacterPackages } from "../../../common/direct/scene-cast.ts";
import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { sceneTitle } from "../../../common/screenplay/scene-numbers.ts";
import { bridge } from "../../bridge.ts";
import { placeOrder, type TakeIn } from "../../film/orders.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { filmRecords } from "../film-records.ts";

/** Plans the scene anew from a direction, as the storyboard that is in use from then on. */
export async function redoStoryboard(sceneNumber: number, direction: string): Promise<void> {
  const film = filmRecords();
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  if (!scene) return;
  const key = sceneKey(sceneNumber);
  const record = film.sceneContinuity[key];
  const { currentProject, contentMode, animationStyleId, customAnimationStyle } = useProjectStore.getState();
  const { aspectRatio, directingStyle, lookStyleCustom, lookStyle } = currentProject?.settings ?? {};
  const animationStyle = contentMode === "animation" && (customAnimationStyle || animationStyleId);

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
  await placeOrder({ kind: "storyboard", place: key, about: { sceneNumber, direction } }, (address) =>
    bridge()!.generateStoryboard(request, address),
  );
}

export const takeInStoryboard: TakeIn<"storyboard"> = ({ about: { sceneNumber, direction }, answer }) => {
  const text = sceneTitle(useProductionStore.getState().scenes, sceneNumber);
  if (answer?.success === false) console.error("[director] Redo storyboard failed:", answer.error);
  if (answer?.success && !isThere(sceneNumber, answer)) {
    const generatedAt = new Date().toISOString();
    const frames = answer.frames.map(({ index, path, scriptBeat, description }) => ({
      ...{ index, imagePath: path, scriptBeat, description, isActive: true, generatedAt },
    }));
    useProjectStore.getState().addStoryboardToActiveAnchor(sceneKey(sceneNumber), {
      ...{ frames, chunkCount: answer.chunkCount, planCached: true, skipForPipeline: false },
      ...{ generatedAt, notes: direction },
    });
  }
  return { text, room: "direct", sceneNumber };
};

function isThere(sceneNumber: number, { frames }: PaintedStoryboard): boolean {
  const { anchorFrames = [] } = useProjectStore.getState().sceneContinuity[sceneKey(sceneNumber)] ?? {};
  return anchorFrames
    .flatMap(({ storyboards }) => storyboards ?? [])
    .some((known) =>
      frames.every(({ path }) => !path || known.frames.some(({ imagePath }) => imagePath === path)),
    );
}
