import { useEffect, useState } from "react";
import { sceneKey } from "../../../common/continuity.ts";
import type { PlaceQuestion, PlaceToFilm } from "../../../common/direct/scene-place.ts";
import { styleOfScene } from "../../../common/direct/style-text.ts";
import { bridge } from "../../bridge.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { filmSettings, useProjectStore } from "../../stores/project.ts";
import { changeScene, locationOf, sceneInFilm, sceneRecord } from "./scene-changes.ts";

/** Where the next take of a scene will play, as the main process decides it. */
export async function askForPlace(sceneNumber: number): Promise<PlaceToFilm> {
  return (await bridge()?.placeToFilm(questionAbout(sceneNumber))) ?? unknown;
}

const unknown: PlaceToFilm = { picture: null, isChosen: false, words: "" };

function questionAbout(sceneNumber: number): PlaceQuestion {
  const { locationDescription, locationImagePath, isLocationImageChosen, ...record } =
    sceneRecord(sceneNumber) ?? {};
  const { skipLocationImage, clearedLocationImagePath, styleOverride } = record;
  const { description, canonicalRenderPath, scenes } = locationOf(sceneNumber) ?? {};
  return {
    sceneNumber,
    sceneHeading: sceneInFilm(sceneNumber)?.heading,
    sceneContinuityPacket: {
      ...{ locationDescription, locationImagePath, isLocationImageChosen },
      ...{ skipLocationImage, clearedLocationImagePath },
    },
    sceneLocation: { description, canonicalRenderPath, scenes },
    styleContext: styleOfScene(filmSettings(), { styleOverride }),
  };
}

/** The same for a card, which asks again whenever the answer may be another one; undefined until the first is there. */
export function useScenePlace(sceneNumber: number): PlaceToFilm | undefined {
  useProductionStore(({ scenes }) => scenes.find(({ number }) => number === sceneNumber)?.heading);
  useProductionStore((state) => state.locations);
  useProjectStore((state) => state.sceneContinuity[sceneKey(sceneNumber)]);
  useProjectStore((state) => state.currentProject?.settings);
  useProjectStore(({ contentMode, animationStyleId, customAnimationStyle }) =>
    [contentMode, animationStyleId, customAnimationStyle].join(),
  );
  // A take paints what its scene lacks.
  const phase = useDirectRunStore((state) => state.actionGeneration?.phase);
  const painted = useDirectRunStore((state) => state.paintedPictures);
  const film = useProjectStore((state) => state.currentProject?.id);
  const question = JSON.stringify(questionAbout(sceneNumber));
  const [place, setPlace] = useState<PlaceToFilm>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: they say when the answer may be another one.
  useEffect(() => {
    let isWanted = true;
    const token = projectToken();
    const words = sceneRecord(sceneNumber)?.locationDescription;
    askForPlace(sceneNumber).then(
      (answer) =>
        ifSameProject(token, () => {
          if (!isWanted) return;
          setPlace(answer);
          if (words?.trim() && !answer.words) forgetSeenWords(sceneNumber, words);
        }),
      (error) => console.warn("[SceneDetailPanel] The scene's place is not known:", error),
    );
    return () => {
      isWanted = false;
    };
  }, [film, question, phase, painted]);
  return place;
}

/** In older films the words for a place may be only what the studio saw in its own picture. They would be sent on. */
function forgetSeenWords(sceneNumber: number, seen: string): void {
  const isUntouched = sceneRecord(sceneNumber)?.locationDescription === seen;
  if (isUntouched) changeScene(sceneNumber, { locationDescription: "" });
}
