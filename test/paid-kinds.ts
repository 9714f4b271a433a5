import fs from "node:fs";
import path from "node:path";
import type { OrderKind } from "../common/orders.ts";
import type { ProjectRecord } from "../common/project.ts";
import { libraryFile } from "../main/storage/actor-library.ts";
import { projectFiles } from "../main/storage/project-files.ts";
import { studioFolders } from "../main/studio.ts";
import { drag } from "./drag.ts";
import { script } from "./place-film.ts";
import type { TestStudio } from "./studio.ts";

/** How each kind of thing that costs money is ordered, and where it is found then. */
export interface PaidKind {
  kind: OrderKind;
  place: string;
  film: Partial<ProjectRecord>;
  /** What the home has besides. */
  prepare?(home: string): void;
  /** Goes where it is ordered. */
  enter(studio: TestStudio): Promise<unknown>;
  /** The button. */
  order: string;
  /** Read at its place while it is made. */
  progress: string;
  /** What is asked before anything is ordered. */
  first: string;
  /** What the service is asked for. */
  service: string;
  /** The request in other words, as somebody in a hurry would send it. */
  again: [member: string, argument: unknown];
  /** What the film's documents hold of it. */
  results(film: string): unknown[];
}

const stored = (film: string, part: keyof typeof projectFiles): unknown[] => {
  const file = path.join(film, projectFiles[part]);
  return fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, "utf8")) : [];
};

export const paidKinds: PaidKind[] = [
  {
    kind: "audition",
    place: "scene-1",
    film: {
      screenplay: script("EXT. HARBOUR - DUSK", "MARA\nSit down."),
      castAssignments: [{ characterName: "MARA", actorId: "ida", callbackActorIds: [] }],
    },
    prepare(home) {
      const file = libraryFile(studioFolders(home));
      fs.mkdirSync(path.dirname(file), { recursive: true });
      fs.writeFileSync(file, JSON.stringify([{ id: "ida", name: "Ida", source: "custom", age: 40 }]));
    },
    async enter(studio) {
      await studio.enter("CAST");
      await studio.enter("Scenes");
      await drag(studio.page, "ul[aria-label=Scenes] ::-p-text(HARBOUR)", "section[aria-label=Casting]");
    },
    order: "Start Audition",
    progress: "Rendering with Kling",
    first: "google",
    service: "fal-ai/kling-video",
    again: [
      "videoRunAuditionPipeline",
      {
        sceneNumber: 1,
        sceneHeading: "",
        sceneSides: "MARA\nStand up.",
        actors: [],
        videoModel: "veo-3-fast",
      },
    ],
    results: (film) => stored(film, "castAuditions"),
  },
];
