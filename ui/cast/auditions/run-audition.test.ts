import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AuditionRequest } from "../../../bridge/contracts/cast.ts";
import type { CharacterRecord } from "../../../common/production.ts";
import type { ScreenplayBlock } from "../../../common/screenplay/document.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { reloadProject } from "../../film/film-commands.ts";
import { useCastStore } from "../../stores/cast.ts";
import { projectToken } from "../../stores/film.ts";
import { useCastModeMemory } from "../board/cast-mode-memory.ts";
import { followAuditions, runAudition } from "./run-audition.ts";

let studio: ReturnType<typeof openFakeWindow>;
let stop: () => void;
let answer: (result: unknown) => void;
let refuse: (error: Error) => void;

const channel = "video:run-audition-pipeline";
const asked = () => studio.requests.filter((request) => request.channel === channel);
const auditions = () => useCastStore.getState().auditions;
const runs = () => useCastModeMemory.getState().runs;

const line = (type: ScreenplayBlock["type"], text: string): ScreenplayBlock => ({
  type,
  content: [{ type: "text", text }],
});
const role = (name: string): CharacterRecord => ({
  ...{ id: name, name, scenes: [1], sceneWardrobes: [], createdAt: "", updatedAt: "" },
  description: `${name} waits.`,
});

beforeEach(async () => {
  studio = openFakeWindow();
  studio.answers["project:openByPath"] = (projectPath: string) => ({
    ...{ success: true, projectPath, projectName: "Ferry", settings: {} },
    screenplay: {
      type: "doc",
      content: [
        line("scene_heading", "Int. Bar - Night"),
        line("direction", "Close on her hands."),
        line("character", "Nora (CONT'D)"),
        line("parenthetical", "(low)"),
        line("dialogue", "Sit down."),
        line("action", "He stands."),
        line("dialogue", "Please."),
      ],
    },
    characters: [role("NORA"), role("TOMAS")],
    castActors: [],
    castAssignments: [
      { characterName: "NORA", actorId: "ada", callbackActorIds: [] },
      { characterName: "TOMAS", actorId: "gone", callbackActorIds: [] },
    ],
    ...{ actors: [], castAuditions: [], locations: [], takes: [], shots: [], keyScene: null },
    scenes: [{ number: 1, heading: "INT. BAR - NIGHT", location: "BAR", intExt: "INT", position: 0 }],
    lookbookFrames: {},
    sceneContinuity: { "scene-1": { directorNotes: "A comedy." } },
  });
  studio.answers[channel] = new Promise((resolve, reject) => {
    answer = resolve;
    refuse = reject;
  });
  useCastStore.setState({ actors: [{ id: "ada", name: "Ada", influences: { training: "Stage" } }] });
  useCastModeMemory.setState({ runs: [], lastAuditionByScene: {} });
  await reloadProject("/films/Ferry.qvtr");
  stop = followAuditions();
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

test("an audition belongs to its scene and its film, whatever is opened meanwhile", async () => {
  const film = projectToken();
  const run = runAudition(1);
  await runAudition(1);
  expect(asked()).toHaveLength(1);
  const { argument, about } = asked()[0]!;
  expect(about).toEqual({ projectPath: "/films/Ferry.qvtr" });
  expect(argument as AuditionRequest).toMatchObject({
    sceneSides: "INT. BAR - NIGHT\nNORA (CONT'D)\n(low)\nSit down.\nHe stands.\nPlease.",
    dialogueLines: [
      { characterName: "NORA", text: "Sit down.", orderIndex: 0 },
      { characterName: "NORA", text: "Please.", orderIndex: 1 },
    ],
    actors: [{ actorId: "ada", characterName: "NORA", influences: "Stage", roleDescription: "NORA waits." }],
    directorNotes: "Direction: A comedy.",
  });

  const progress = { projectPath: "/films/Ferry.qvtr", sceneNumber: 1, label: "" };
  studio.push("audition:progress", { ...progress, step: 3, status: "active" });
  expect(runs()).toMatchObject([{ film, steps: ["active", "pending", "pending", "active", "pending"] }]);

  await reloadProject("/films/Other.qvtr");
  const record = { id: "aaud-1-ada", videoPath: "/ada.mp4", timestamp: "" };
  const videoPath = "/Auditions/scene-1/audition_1.mp4";
  answer({ success: true, videoPath, durationSeconds: 0, actorUpdates: [{ actorId: "ada", record }] });
  await run;
  expect([runs(), auditions()]).toEqual([[], []]);
  expect(useCastStore.getState().actors[0]!.actorAuditions).toEqual([record]);

  await reloadProject("/films/Ferry.qvtr");
  await vi.waitFor(() => expect(auditions()).toHaveLength(1));
  expect(auditions()[0]).toMatchObject({
    sceneNumber: 1,
    roleAssignments: [{ roleName: "NORA", actorId: "ada" }],
    duration: 0,
    prompt: "Kling O3 — Ada as NORA",
  });
  expect(useCastModeMemory.getState().lastAuditionByScene).toEqual({ [`${film} 1`]: auditions()[0]!.id });
});

test("a run that fails says why until the scene is tried again", async () => {
  const run = runAudition(1);
  refuse(new Error("The studio is gone."));
  await run;
  expect(runs()).toMatchObject([{ sceneNumber: 1, error: "The studio is gone." }]);
  studio.answers[channel] = { success: false };
  await runAudition(1);
  expect(runs()).toMatchObject([{ error: "Generation failed — check console for details" }]);
  expect([asked().length, auditions()]).toEqual([2, []]);
});

test("a tape for which nobody waits any more is recorded once", async () => {
  const found = { id: "found", sceneNumber: 1, roleAssignments: [], videoPath: "/tape.mp4" };
  useCastStore.setState({ auditions: [{ ...found, createdAt: new Date() }] });
  const tape = {
    videoPath: "/tape.mp4",
    duration: 9,
    roleAssignments: [{ roleName: "NORA", actorId: "ada" }],
  };
  const about = { projectPath: "/films/Ferry.qvtr", sceneNumber: 1, label: "" };
  studio.push("audition:progress", { ...about, step: 4, status: "done", tape });
  await vi.waitFor(() => expect(auditions()).toMatchObject([tape]));
});
