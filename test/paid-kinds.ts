import fs from "node:fs";
import path from "node:path";
import type { Page } from "puppeteer-core";
import type { SceneContinuity } from "../common/continuity.ts";
import type { OrderKind } from "../common/orders.ts";
import type { ProjectRecord } from "../common/project.ts";
import { libraryFile } from "../main/storage/actor-library.ts";
import { projectFiles } from "../main/storage/project-files.ts";
import { studioFolders } from "../main/studio.ts";
import { drag } from "./drag.ts";
import { featureFilm } from "./feature-film.ts";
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
  /** What is asked before anything is ordered; some are ordered at once. */
  first?: string;
  /** What the service is asked for. */
  service: string;
  /** The request in other words, as somebody in a hurry would send it. */
  again: [member: string, argument: unknown];
  /** What the film's documents hold of it. */
  results(film: string): unknown[];
}

/** What was open when the studio ended may be open again. */
async function unfold(page: Page, inside: string, head: string): Promise<void> {
  const isOpen = await page.waitForSelector(inside, { timeout: 1500 }).catch(() => null);
  if (!isOpen) await page.locator(head).click();
  await page.waitForSelector(inside);
}

function storedIn<Document extends object>(film: string, part: keyof typeof projectFiles): Document {
  const file = path.join(film, projectFiles[part]);
  return JSON.parse(fs.existsSync(file) ? fs.readFileSync(file, "utf8") : "[]");
}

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
    results: (film) => storedIn<unknown[]>(film, "castAuditions"),
  },
  {
    kind: "picture",
    place: "scene-1/location//",
    film: { screenplay: script("EXT. HARBOUR - DUSK", "The lamp turns.") },
    async enter({ page }) {
      const step = "section[aria-label=Location]";
      await unfold(page, step, "::-p-text(SCENE 1)");
      await unfold(page, `${step} textarea`, `${step} ::-p-text(Location)`);
    },
    order: "Generate",
    progress: "Generating location",
    first: "google",
    service: "fal-ai/flux-2-pro",
    again: ["generateLocationReference", { sceneNumber: 1, locationDescription: "A pier in the rain." }],
    results: (film) =>
      Object.values(storedIn<SceneContinuity>(film, "sceneContinuity")).flatMap(
        (scene) => scene?.locationImagePath ?? [],
      ),
  },
  {
    kind: "render",
    place: "worlds",
    film: {},
    async enter(studio) {
      await studio.enter("CREATE");
      await studio.page.locator("textarea[aria-label=Prompt]").fill("A lamp above the sea");
    },
    order: "RENDER",
    progress: "RENDERING",
    service: "fal-ai/flux-pro",
    again: ["renderGenerate", { model: "worlds", prompt: "A storm" }],
    // No document names them. Those of a film that was renamed stay where they are.
    results: (film) =>
      fs
        .readdirSync(path.dirname(film), { recursive: true, encoding: "utf8" })
        .filter(
          (file) => /Renders.*jpg$/.test(file) && file.includes("Another") === film.includes("Another"),
        ),
  },
  {
    kind: "storyboard",
    place: "scene-1",
    film: {
      screenplay: script("EXT. HARBOUR - DUSK", "The lamp turns."),
      sceneContinuity: { "scene-1": { directorNotes: "Slower" } },
      takes: featureFilm({ scenes: 1, takes: 1 }).takes,
    },
    enter: (studio) => studio.enter("DIRECT"),
    order: "Redo storyboard with new direction",
    progress: "Rebuilding storyboard",
    first: "google",
    service: "fal-ai/flux-2-pro",
    again: ["generateStoryboard", { sceneNumber: 1, sceneHeading: "EXT. HARBOUR - DUSK" }],
    results: (film) =>
      Object.values(storedIn<SceneContinuity>(film, "sceneContinuity")).flatMap((scene) =>
        (scene?.anchorFrames ?? []).flatMap(({ storyboards }) => storyboards),
      ),
  },
];
