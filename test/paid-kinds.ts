import fs from "node:fs";
import path from "node:path";
import type { Page } from "puppeteer-core";
import type { SceneContinuity } from "../common/continuity.ts";
import type { FilmCut } from "../common/edit/cut.ts";
import type { OrderKind } from "../common/orders.ts";
import type { ProjectRecord, WorldBuilderRecord } from "../common/project.ts";
import type { TakeRecord } from "../common/takes.ts";
import { libraryFile } from "../main/storage/actor-library.ts";
import { projectFiles } from "../main/storage/project-files.ts";
import { studioFolders } from "../main/studio.ts";
import type { Switch } from "../sandbox/service.ts";
import { newSequence } from "../ui/stores/timeline/new-sequence.ts";
import { drag } from "./drag.ts";
import { featureFilm } from "./feature-film.ts";
import { script } from "./place-film.ts";
import { smallClip } from "./small-clip.ts";
import { smallPicture } from "./small-picture.ts";
import type { TestStudio } from "./studio.ts";

export type PayingRoom = "cast" | "compose" | "create" | "direct" | "edit";

/** How each kind of thing that costs money is ordered, and where it is found then. */
export interface PaidKind {
  kind: OrderKind;
  /** Where it is ordered. Each room's kinds are proven beside those of the others. */
  room: PayingRoom;
  film: Partial<ProjectRecord>;
  /** What the home has besides. */
  prepare?(home: string, film: string): unknown;
  /** Its place is still under construction. The window comes from its sources, whose modules open it. */
  hasNoButton?: true;
  /** Goes where it is ordered. */
  enter(studio: TestStudio): Promise<unknown>;
  /** The buttons that order it. */
  order: string[];
  /** Read at its place while it is made. */
  progress: string;
  /** What the service is asked for. */
  service: string;
  /** The result comes with the service's answer, or not at all. */
  isWithoutJobs?: true;
  /** What is asked before the job is ordered; some are ordered at once. */
  beforeJob?: string;
  /** How the service turns it down, and what is read then. */
  refusal: [Switch, reason: string];
  /** The request in other words, as somebody in a hurry would send it. */
  again: [member: string, argument: unknown];
  /** What the film's documents hold of it. */
  results(film: string): unknown[];
}

function placeActor(home: string, actor: { id: string; headshotPath?: string }): void {
  const file = libraryFile(studioFolders(home));
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, JSON.stringify([{ name: "Ida", source: "custom", age: 40, ...actor }]));
}

/** A take that no document names yet. */
function placeTake(film: string): void {
  const folder = path.join(film.replace(/\.qvtr$/, ""), "Takes/scene-1");
  fs.mkdirSync(folder, { recursive: true });
  fs.writeFileSync(path.join(folder, "scene1_take_1773500960000.mp4"), smallClip(4));
}

/** As few as a world can be trained from. */
const stills = (home: string) =>
  Array.from({ length: 15 }, (_, index) => path.join(home, `still ${index}.png`));

/** What was open when the studio ended may open again by itself, and just before the press that folds it then. */
async function unfold(page: Page, inside: string, head: string): Promise<void> {
  const isOpen = () => page.waitForSelector(inside, { timeout: 1500 }).catch(() => null);
  while (!(await isOpen())) await page.locator(head).click();
}

function storedIn<Document extends object>(film: string, part: keyof typeof projectFiles): Document {
  const file = path.join(film, projectFiles[part]);
  return JSON.parse(fs.existsSync(file) ? fs.readFileSync(file, "utf8") : "[]");
}

const harbour = script("EXT. HARBOUR - DUSK", "MARA\nSit down.");
const harbourCut = newSequence("Harbour", false);
const cut: FilmCut = {
  ...{ sequences: [newSequence("Master", true), harbourCut], activeSequenceId: harbourCut.id },
  ...{ hasAutoAssembled: true, markers: [], videos: [], audios: [], musicTakes: [], sfxTakes: [] },
};
const madeSounds = (film: string): Pick<FilmCut, "musicTakes" | "sfxTakes"> => {
  const cut = storedIn<Partial<FilmCut>>(film, "cut");
  return { musicTakes: [], sfxTakes: [], ...cut };
};
const refused = (endpoint: string): Switch => ({
  ...{ kind: "fail", endpoint, status: 402 },
  body: { detail: { status: "no_credit", message: "No credit left." } },
});

export const paidKinds: PaidKind[] = [
  {
    kind: "audition",
    room: "cast",
    film: {
      screenplay: harbour,
      castAssignments: [{ characterName: "MARA", actorId: "ida", callbackActorIds: [] }],
    },
    prepare: (home) => placeActor(home, { id: "ida" }),
    async enter(studio) {
      await studio.enter("CAST");
      await studio.enter("Scenes");
      await drag(studio.page, "ul[aria-label=Scenes] ::-p-text(HARBOUR)", "section[aria-label=Casting]");
    },
    order: ["Start Audition"],
    progress: "Rendering with Kling",
    service: "fal-ai/kling-video",
    beforeJob: "google",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/kling-video" }, "content policy"],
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
    kind: "take",
    room: "direct",
    film: { screenplay: harbour },
    enter: (studio) => studio.enter("DIRECT"),
    order: ["ACTION", "🎬 Render"],
    progress: "Shooting…",
    service: "fal-ai/kling-video",
    beforeJob: "google",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/kling-video" }, "content filter"],
    again: ["startDirectorPipeline", { sceneNumber: 1, sceneText: "MARA\nStand up.", videoModel: "veo-3" }],
    results: (film) => storedIn<TakeRecord[]>(film, "takes"),
  },
  {
    kind: "picture",
    room: "direct",
    film: { screenplay: script("EXT. HARBOUR - DUSK", "The lamp turns.") },
    async enter({ page }) {
      const step = "section[aria-label=Location]";
      await unfold(page, step, "::-p-text(SCENE 1)");
      await unfold(page, `${step} textarea`, `${step} ::-p-text(Location)`);
    },
    order: ["Generate"],
    progress: "Generating location",
    service: "fal-ai/flux-2-pro",
    beforeJob: "google",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/flux-2-pro" }, "content policy"],
    again: ["generateLocationReference", { sceneNumber: 1, locationDescription: "A pier in the rain." }],
    results: (film) =>
      Object.values(storedIn<SceneContinuity>(film, "sceneContinuity")).flatMap(
        (scene) => scene?.locationImagePath ?? [],
      ),
  },
  {
    kind: "frame",
    room: "direct",
    film: { screenplay: harbour },
    async enter(studio) {
      await studio.enter("DIRECT");
      await studio.press("⚡ Pickup Shot");
      await studio.page.locator("dialog [role=tab] ::-p-text(Generate)").click();
      await studio.page.locator("dialog textarea").fill("The lamp turns.");
    },
    order: ["Generate Frame"],
    progress: "Generating…",
    service: "fal-ai/flux-2-pro",
    beforeJob: "google",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/flux-2-pro" }, "content policy"],
    again: ["generatePickupFrame", { sceneNumber: 1, sceneHeading: "", notes: "A storm." }],
    // Only the next pickup shot knows of it.
    results: (film) =>
      fs
        .readdirSync(path.dirname(film), { recursive: true, encoding: "utf8" })
        .filter(
          (file) =>
            /OpeningFrames.*(jpg|png)$/.test(file) && file.includes("Another") === film.includes("Another"),
        ),
  },
  {
    kind: "render",
    room: "create",
    film: {},
    async enter(studio) {
      await studio.enter("CREATE");
      await studio.page.locator("textarea[aria-label=Prompt]").fill("A lamp above the sea");
    },
    order: ["RENDER"],
    progress: "RENDERING",
    service: "fal-ai/flux-pro/new",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/flux-pro/new" }, "content policy"],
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
    kind: "restyle",
    room: "edit",
    film: { screenplay: script("EXT. HARBOUR - DUSK", "The lamp turns.") },
    prepare: (_home, film) => placeTake(film),
    async enter(studio) {
      await studio.enter("EDIT");
      const { page } = studio;
      if (await page.$("::-p-text(Applying)")) return;
      await drag(
        page,
        "section[aria-label='Clip Bin'] [data-take]",
        "section[aria-label=Effects] > div > div",
      );
      await page.locator("::-p-text(Add Rain)").click();
    },
    order: ["Apply Add Rain"],
    progress: "Applying Add Rain",
    beforeJob: "files",
    service: "fal-ai/kling-video",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/kling-video" }, "content policy"],
    again: ["klingSrestyleClip", { videoPath: "", prompt: "Fog" }],
    results: (film) =>
      (storedIn<{ videos?: { filePath: string }[] }>(film, "cut").videos ?? []).filter(({ filePath }) =>
        filePath.includes("restyle_"),
      ),
  },
  {
    kind: "swap",
    room: "direct",
    film: {
      screenplay: script("INT. BAR - NIGHT", "NORA\nSit down."),
      castAssignments: [{ characterName: "NORA", actorId: "ilse", callbackActorIds: [] }],
    },
    async prepare(home, film) {
      placeTake(film);
      placeActor(home, { id: "ilse", headshotPath: await smallPicture(path.join(home, "ilse.png")) });
    },
    async enter(studio) {
      await studio.enter("DIRECT");
      await studio.press("🎭 Face Swap");
      await studio.press("NORA");
    },
    order: ["Apply Face Swap →"],
    progress: "Processing…",
    beforeJob: "files",
    service: "face-swap/v1/predictions",
    refusal: [{ kind: "content-refusal", endpoint: "face-swap" }, "No face was found"],
    again: ["effectsApplyFaceSwap", { videoPath: "", faceImagePath: "", projectPath: "" }],
    results: (film) =>
      storedIn<TakeRecord[]>(film, "takes").filter(({ metadata }) => metadata.fxBadge === "face-swap"),
  },
  {
    kind: "world",
    room: "create",
    film: {},
    prepare: (home) => Promise.all(stills(home).map((still) => smallPicture(still))),
    hasNoButton: true,
    async enter(studio) {
      await studio.enter("CREATE");
      const { page } = studio;
      await page.waitForSelector("::-p-text(RENDER)");
      await page.evaluate(
        `import("/create/open-world-builder.ts").then((dialog) => dialog.openWorldBuilder())`,
      );
      await page.waitForSelector("dialog");
      await page.evaluate(`import("/create/worlds/world-draft.ts").then(({ nameWorld, addImages }) => {
        nameWorld("Neon Dynasty");
        addImages(${JSON.stringify(stills(studio.home))});
      })`);
    },
    order: ["Train My World →"],
    progress: "You can close this and keep working.",
    beforeJob: "files",
    service: "fal-ai/flux-lora-fast-training",
    refusal: [
      {
        kind: "fail",
        endpoint: "fal-ai/flux-lora-fast-training",
        status: 422,
        body: { detail: "No credit left." },
      },
      "No credit left.",
    ],
    again: ["worldBuilderTrain", { images: [], triggerWord: "mk42", isStyle: false, steps: 1000 }],
    results: (film) =>
      [storedIn<Partial<WorldBuilderRecord>>(film, "worldBuilder")].filter((world) => world?.loraUrl),
  },
  {
    kind: "storyboard",
    room: "direct",
    film: {
      screenplay: script("EXT. HARBOUR - DUSK", "The lamp turns."),
      sceneContinuity: { "scene-1": { directorNotes: "Slower" } },
      takes: featureFilm({ scenes: 1, takes: 1 }).takes,
    },
    enter: (studio) => studio.enter("DIRECT"),
    order: ["Redo storyboard with new direction"],
    progress: "Rebuilding storyboard",
    service: "fal-ai/flux-2-pro",
    beforeJob: "google",
    refusal: [{ kind: "content-refusal", endpoint: "fal-ai/flux-2-pro" }, "content policy"],
    again: ["generateStoryboard", { sceneNumber: 1, sceneHeading: "EXT. HARBOUR - DUSK" }],
    results: (film) =>
      Object.values(storedIn<SceneContinuity>(film, "sceneContinuity")).flatMap((scene) =>
        (scene?.anchorFrames ?? []).flatMap(({ storyboards }) => storyboards),
      ),
  },
  {
    kind: "music",
    room: "compose",
    film: { screenplay: harbour },
    enter: (studio) => studio.enter("COMPOSE"),
    order: ["COMPOSE"],
    progress: "Composing...",
    service: "voice/v1/music",
    isWithoutJobs: true,
    refusal: [refused("v1/music"), "No credit left."],
    again: ["composeGenerate", { type: "song", assembledPrompt: "A song.", durationSeconds: 10 }],
    results: (film) => madeSounds(film).musicTakes,
  },
  {
    kind: "sound",
    room: "compose",
    film: { screenplay: harbour },
    async enter(studio) {
      await studio.enter("COMPOSE");
      await studio.enter("SFX");
      await studio.page.locator("textarea").fill("Rain");
    },
    order: ["GENERATE SOUND EFFECT"],
    progress: "Generating…",
    service: "voice/v1/sound-generation",
    isWithoutJobs: true,
    refusal: [refused("v1/sound-generation"), "No credit left."],
    again: ["composeSfxGenerate", { description: "Hail", durationSeconds: 3, looping: false }],
    results: (film) => madeSounds(film).sfxTakes,
  },
  {
    kind: "score",
    room: "compose",
    film: { screenplay: harbour, cut },
    enter: (studio) => studio.enter("COMPOSE"),
    order: ["CREATE SOUNDTRACK", "Score It"],
    progress: "SCORING FILM",
    service: "voice/v1/music",
    isWithoutJobs: true,
    refusal: [refused("v1/music"), "No credit left."],
    again: [
      "composeSoundtrack",
      { sequences: [{ ...harbourCut, duration: 9 }], globalStylePrompt: "Jazz.", compositionType: "song" },
    ],
    results: (film) => madeSounds(film).musicTakes,
  },
];
