import { useState } from "react";
import { failure } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { inItsFilm } from "../../film/in-its-film.ts";
import { whyNotKept } from "../../film/why-not-kept.ts";
import { measureTake } from "../../media/measure-take.ts";
import { folderOfFilm, ifSameProject, projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { markNew } from "../takes/new-takes.ts";

/** Videos from elsewhere, which become takes when they are dropped on a scene. */
export interface ImportedTakes {
  files: readonly { name: string; filePath: string }[];
  isOpen: boolean;
  toggle: () => void;
  /** Lets the film-maker look for more of them. */
  select: () => Promise<void>;
  /** Makes a take of one, and answers when that is done. The file stays among the imports. */
  addToScene: (filePath: string, sceneNumber: number) => Promise<void>;
  isAdding: boolean;
  /** Why the last of these did not work. */
  problem?: string;
  forgetProblem: () => void;
}

export function useImportedTakes(): ImportedTakes {
  const [files, setFiles] = useState<ImportedTakes["files"]>([]);
  const [isOpen, setOpen] = useState(false);
  const [adding, setAdding] = useState(0);
  const [problem, setProblem] = useState<string>();

  async function list(): Promise<void> {
    const film = projectToken();
    const answer = await bridge()!.listImportedTakes().catch(failure);
    ifSameProject(film, () => {
      if (answer.success) setFiles(answer.files);
      // Pages without a film have none yet.
      else if (folderOfFilm()) setProblem(answer.error);
    });
  }

  return {
    ...{ files, isOpen, problem, isAdding: adding > 0, forgetProblem: () => setProblem(undefined) },
    toggle() {
      setOpen(!isOpen);
      if (!isOpen) void list();
    },
    async select() {
      setProblem(undefined);
      const answer = await bridge()!.importMedia().catch(failure);
      if (!answer.success) return setProblem(whyNotKept(answer, "imported videos"));
      await list();
      setProblem(answer.problem);
    },
    async addToScene(filePath, sceneNumber) {
      setProblem(undefined);
      setAdding((count) => count + 1);
      setProblem(await addImportedTake(filePath, sceneNumber));
      setAdding((count) => count - 1);
    },
  };
}

/** Answers why it could not be added, if so. */
async function addImportedTake(srcPath: string, sceneNumber: number): Promise<string | undefined> {
  const film = projectToken();
  const about = { projectPath: useProjectStore.getState().currentProject?.path };
  const answer = await bridge()!.moveImportedTakeToScene({ srcPath, sceneNumber }, about).catch(failure);
  if (!answer.success) return whyNotKept(answer, "imported videos");
  const { filePath, ts } = answer;
  await inItsFilm(film, () => {
    const { addTake, getNextTakeNumber } = useTakesStore.getState();
    const scene = useProductionStore.getState().scenes.find(({ number }) => number === sceneNumber);
    const place = { sceneNumber, segmentNumber: 1, takeNumber: getNextTakeNumber(sceneNumber) };
    const takeId = addTake({
      ...place,
      metadata: {
        ...place,
        sceneHeading: scene?.heading ?? `Scene ${sceneNumber}`,
        createdAt: new Date(ts).toISOString(),
        ...{ duration: 0, rating: "unrated", filePath },
      },
    });
    markNew(takeId);
    void measureTake(takeId);
  });
}
