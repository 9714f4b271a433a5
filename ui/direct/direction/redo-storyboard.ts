import { looksOfRole, sceneKey } from "../../../common/continuity.ts";
import { charactersInScene } from "../../../common/direct/scene-cast.ts";
import { getSceneElements } from "../../../common/direct/scene-elements.ts";
import { bridge } from "../../bridge.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { filmRecords } from "../film-records.ts";

/** Plans the scene anew from a direction, as the storyboard that is in use from then on. It fails with words for the
 *  film-maker. */
export async function redoStoryboard(sceneNumber: number, direction: string): Promise<void> {
  const film = filmRecords();
  const scene = film.scenes.find(({ number }) => number === sceneNumber);
  if (!scene) return;
  const key = sceneKey(sceneNumber);
  const record = film.sceneContinuity[key];
  const token = projectToken();
  const { currentProject, contentMode, animationStyleId, customAnimationStyle } = useProjectStore.getState();
  const { aspectRatio, directingStyle, lookStyleCustom, lookStyle } = currentProject?.settings ?? {};
  const animationStyle = contentMode === "animation" && (customAnimationStyle || animationStyleId);

  const answer = await bridge()?.generateStoryboard(
    {
      ...{ sceneKey: key, sceneNumber, sceneHeading: scene.heading, contentMode },
      scriptContent: getSceneElements(film.screenplay, sceneNumber)
        .map(({ text }) => text)
        .join("\n"),
      actors: charactersInScene(film, scene).map(({ id, name, description }) => {
        const actor = film.whoPlays(name);
        const [look] = looksOfRole(record, { characterId: id, actorId: actor?.id });
        return {
          actorName: actor?.name ?? name,
          physicalDescription: actor?.appearance || description || "",
          wardrobeDescription: look?.wardrobeDescription ?? "",
          styledHeadshotPath: actor?.headshotPath ?? "",
        };
      }),
      locationDescription: record?.locationDescription || scene.location,
      styleDescription: animationStyle || directingStyle || lookStyleCustom || lookStyle || "",
      targetAspectRatio: aspectRatio || "16:9",
      ...{ notes: direction, newDirection: direction },
      previousFrameDescs: (record?.storyboard?.frames ?? []).map(({ scriptBeat = "", description = "" }) => ({
        scriptBeat,
        description,
      })),
    },
    { projectPath: currentProject?.path },
  );
  if (!answer?.success) throw new Error(answer?.error || "The storyboard could not be made.");

  const generatedAt = new Date().toISOString();
  const frames = answer.frames.map(({ index, path, scriptBeat, description }) => ({
    ...{ index, imagePath: path, scriptBeat, description, isActive: true, generatedAt },
  }));
  const isHere = ifSameProject(token, () =>
    useProjectStore.getState().addStoryboardToActiveAnchor(key, {
      ...{ frames, chunkCount: answer.chunkCount, planCached: true, skipForPipeline: false },
      ...{ generatedAt, notes: direction },
    }),
  );
  if (!isHere) console.warn("[director] Discarding storyboard result — project switched during generation");
}
