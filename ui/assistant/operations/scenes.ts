import { blankScene, sceneKey } from "../../../common/continuity.ts";
import { bridge } from "../../bridge.ts";
import { type AdOperations, appBridge } from "../../stores/app-bridge.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { attempt, notFound, sceneShown, whileFilmIsOpen } from "./in-film.ts";

const noRoom = { success: false as const, error: "The Direct tab isn't there yet." };

export const generateLocationForScene: AdOperations["generateLocationForScene"] = (shownNumber) =>
  attempt("Failed to paint the location", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return notFound(shownNumber);
    const answer = (await appBridge.paintLocation?.(scene.number)) ?? noRoom;
    return answer.success ? { success: true, imagePath: answer.path } : answer;
  });

export const generateScreenTestsForScene: AdOperations["generateScreenTestsForScene"] = (shownNumber) =>
  attempt("Failed to take the screen tests", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return { ...notFound(shownNumber), count: 0 };
    return (await appBridge.paintLooks?.(scene.number)) ?? { ...noRoom, count: 0 };
  });

export const generateOpeningFrameForScene: AdOperations["generateOpeningFrameForScene"] = (shownNumber) =>
  attempt("Failed to paint the opening frame", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return notFound(shownNumber);
    const answer = (await appBridge.paintOpeningFrame?.(scene.number)) ?? noRoom;
    return answer.success ? { success: true, path: answer.path, frameIndex: 0 } : answer;
  });

export const lockScene: AdOperations["lockScene"] = (shownNumber) =>
  attempt("Failed to lock scene", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return notFound(shownNumber);
    const key = sceneKey(scene.number);
    const { getSceneContinuity, setSceneContinuity, currentProject } = useProjectStore.getState();
    const { characters } = useProductionStore.getState();
    const locationDescription = getSceneContinuity(key)?.locationDescription || scene.location || "";
    const cast = (scene.characterIds ?? []).flatMap((id) => {
      const character = characters.find((each) => each.id === id);
      const actor = character && useCastStore.getState().whoPlays(character.name);
      return character
        ? {
            ...{ characterId: id, characterName: character.name },
            ...{ actorId: actor?.id ?? null, actorName: actor?.name ?? null },
          }
        : [];
    });
    const request = { sceneNumber: scene.number, locationDescription, characters: cast };
    const lock = bridge()?.continuityLockScene(request, { projectPath: currentProject?.path ?? null });
    if (!lock) return { success: false, error: "Lock IPC unavailable" };
    const answer = await whileFilmIsOpen(lock);
    if (!answer.success) return answer;
    const begin = getSceneContinuity(key) ? {} : blankScene;
    setSceneContinuity(key, { ...begin, locked: true, lockedAt: new Date().toISOString() });
    await appBridge.saveProject?.();
    return answer;
  });

export const setSceneDuration: AdOperations["setSceneDuration"] = (shownNumber, seconds) =>
  attempt("Failed to set scene duration", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return notFound(shownNumber);
    const film = useProjectStore.getState();
    film.setSceneDurationSecs(sceneKey(scene.number), seconds);
    film.setAppMode("direct");
    film.setSelectedScene(scene.number);
    await appBridge.saveProject?.();
    return { success: true };
  });

export const setDirectorNotes: AdOperations["setDirectorNotes"] = (shownNumber, notes) =>
  attempt("Failed to save notes", async () => {
    const scene = sceneShown(shownNumber);
    if (!scene) return notFound(shownNumber);
    useProjectStore.getState().setDirectorNotes(sceneKey(scene.number), notes);
    await appBridge.saveProject?.();
    return { success: true };
  });
