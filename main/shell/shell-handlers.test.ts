import fs from "node:fs";
import path from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { tutorials } from "../../common/tutorials.ts";
import type { DesktopWindow } from "../../desktop/desktop.ts";
import { createTestStudio, type TestStudio } from "../../test/fake-desktop.ts";
import { noProjectOpen } from "../handlers.ts";
import { probeVideoFile } from "../media/measure.ts";
import { createDeepLinks } from "./deep-links.ts";
import { savedSessionHandlers } from "./saved-session.ts";
import { shellHandlers } from "./shell-handlers.ts";
import { announceSleep } from "./sleep.ts";
import { contextMenuFor } from "./spelling-menu.ts";

let studio: TestStudio;
beforeEach(() => {
  studio = createTestStudio();
});
afterEach(() => vi.restoreAllMocks());

test("the title tells of the open film and of its changes, until the film is closed", async () => {
  const shell = shellHandlers(studio);
  studio.project.path = "/films/Night Shoot.qvtr";
  shell["project:markUnsaved"]();
  expect(shell["project:getCurrentInfo"]()).toEqual({
    projectPath: "/films/Night Shoot.qvtr",
    projectName: "Night Shoot",
    hasUnsavedChanges: true,
    formerPaths: [],
  });
  const forgotten: boolean[] = [];
  studio.desktop.openWindows[0]!.push = (channel) => {
    forgotten.push(channel === "menu:close" && studio.project.path === null);
  };
  await shell["project:close-ui"]();
  expect(forgotten, "before the window hears of it").toEqual([true]);
  expect(studio.desktop.titles).toEqual(["Night Shoot • — Quillo Zurere", "Untitled — Quillo Zurere"]);
});

test("the look is saved at once, but never into another film", async () => {
  const shell = shellHandlers(studio);
  const save = (look: string, projectPath?: string) =>
    shell["styles:save-immediately"](
      { directingStyle: look },
      studio.page(projectPath ? { projectPath } : undefined),
    );
  expect(await save("calm")).toEqual(noProjectOpen);

  const film = path.join(studio.folders.films, "A.qvtr");
  fs.mkdirSync(film, { recursive: true });
  studio.project.path = film;
  expect(await save("calm", film)).toEqual({ success: true });
  expect(await save("restless", "/films/B.qvtr")).toMatchObject({ success: false });
  expect(fs.readFileSync(path.join(film, "styles.json"), "utf8")).toBe('{\n  "directingStyle": "calm"\n}');
});

test("a tutorial is a file of the program, whatever it is called", () => {
  studio.folders.program = studio.folders.home;
  const folder = path.join(studio.folders.home, "resources/tutorials");
  fs.mkdirSync(folder, { recursive: true });
  const video = shellHandlers(studio)["tutorial:get-video-path"];
  fs.writeFileSync(path.join(folder, "the-basics.MOV"), "");
  expect(video("the-basics")).toEqual({ success: true, path: path.join(folder, "the-basics.MOV") });
  fs.writeFileSync(path.join(folder, "the-basics.mp4"), "");
  expect(video("the-basics")).toEqual({ success: true, path: path.join(folder, "the-basics.mp4") });
  expect(video("../tutorials/the-basics")).toEqual({ success: false, error: "Tutorial video not found" });
});

test("both tutorials come with the program, upright and small", async () => {
  const video = shellHandlers(studio)["tutorial:get-video-path"];
  for (const { id } of tutorials) {
    const found = video(id) as { path: string };
    expect(await probeVideoFile(found.path)).toMatchObject({ ok: true, width: 720, height: 1280 });
    expect(fs.statSync(found.path).size).toBeLessThan(5_000_000);
  }
});

test("the plain sign-in of an older installation counts until the next one is kept as a secret", async () => {
  const session = savedSessionHandlers(studio);
  const file = path.join(studio.folders.data, "quillo-kestrane-session.json");
  fs.mkdirSync(studio.folders.data, { recursive: true });
  fs.writeFileSync(file, JSON.stringify({ access_token: "a", refresh_token: "r" }));
  expect(await session["auth:load-session"]()).toEqual({
    success: true,
    access_token: "a",
    refresh_token: "r",
  });

  await session["auth:save-session"]({ access_token: "b", refresh_token: "" });
  expect(fs.existsSync(file)).toBe(false);
  expect(await session["auth:load-session"]()).toEqual({ success: false });

  fs.writeFileSync(file, "no json, but a-token");
  await session["auth:clear-session"]();
  expect(fs.existsSync(file)).toBe(false);
});

test("two suspensions without a wake are one", () => {
  const power: Record<string, () => void> = {};
  vi.spyOn(studio.desktop, "on").mockImplementation((event, listener) => {
    power[event] = listener as () => void;
  });
  announceSleep(studio);
  for (const event of ["suspend", "suspend", "resume", "suspend"]) power[event]!();
  const heard = studio.desktop.pushed.map(({ channel }) => channel);
  expect(heard).toEqual(["system:will-sleep", "system:did-wake", "system:will-sleep"]);
});

test("of two links that come while the page loads, the later one is delivered", () => {
  const window = { ...studio.desktop.openWindows[0]!, isLoading: true } as DesktopWindow & {
    isLoading: boolean;
  };
  const links = createDeepLinks(() => window);
  links.open("quillokestrane://auth#1");
  links.open("daredizevero://auth#2");
  window.isLoading = false;
  links.deliverWaiting();
  links.deliverWaiting();
  expect(studio.desktop.pushed).toEqual([
    { channel: "auth:deep-link", payload: { url: "daredizevero://auth#2" } },
  ]);
});

test("a misspelled word offers six suggestions; plain text that nobody selected offers nothing", () => {
  const request = {
    misspelledWord: "teh",
    suggestions: ["the", "tea", "ten", "tech", "eh", "meh", "heh", "yeh"],
    isEditable: true,
    selectionText: "teh",
    replaceMisspelling() {},
    addToDictionary() {},
    run() {},
    show() {},
  };
  const labels = (changes: Partial<typeof request>) =>
    contextMenuFor({ ...request, ...changes }).map(({ label, type }) => label ?? type);
  const edit = ["Cut", "Copy", "Paste", "Select All"];
  const add = ["separator", 'Add "teh" to dictionary', "separator"];
  expect(labels({})).toEqual(["the", "tea", "ten", "tech", "eh", "meh", ...add, ...edit]);
  expect(labels({ suggestions: [], selectionText: "" })).toEqual(["No suggestions", ...add, "Paste"]);
  expect(labels({ misspelledWord: "", isEditable: false })).toEqual(["Copy"]);
  expect(labels({ misspelledWord: "", isEditable: false, selectionText: "" })).toEqual([]);
});
