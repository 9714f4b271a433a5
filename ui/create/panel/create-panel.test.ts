/*
 * Drives the panel's commands and stores against a fake window, without drawing anything. Each
 * test starts one or more windows with `openWindow`, changes what is set, and looks at what was
 * sent over the bridge, what the stores hold or what was written to the fake `localStorage`.
 * `studio` is shared with the helpers and outlives a window: it is made anew for each test, while
 * a second `openWindow` within a test finds what the first one kept. Where a render has to fail or
 * come late, a fake ledger holds orders that the test can alter.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CreateRenderRequest } from "../../../bridge/contracts/create.ts";
import { keepFakeLedger } from "../../../test/fake-ledger.ts";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { openedFilm } from "../../../test/opened-film.ts";

const harbour = "/films/Harbour.qvtr";
const generate = "render:generate";

let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  studio = openFakeWindow();
  // Answers with whichever film is asked for, so that a test can change between two.
  studio.answers["project:openByPath"] = (projectPath = harbour) => openedFilm(projectPath);
  studio.answers["project:save"] = { success: true, projectPath: harbour, projectName: "Harbour" };
  studio.answers["preferences:load"] = {};
  studio.answers[generate] = { success: true, images: ["/1.jpg"] };
});
/**
 * `openWindow` replaces it with the function that ends the taking in of orders; until then there
 * is nothing to end.
 */
let stop = () => {};
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

/** The window as it is after each start: what it knew is gone, what it kept is there. */
async function openWindow() {
  // Has to come before the imports, which then load fresh modules and share them among themselves.
  // A store imported at the top of the file would not be the one this window uses.
  vi.resetModules();
  const film = await import("../../film/film-commands.ts");
  await film.openRecentProject(harbour);
  // Ends the taking in of orders by the window before, so that one window at a time does it.
  stop();
  stop = (await import("../../frame/take-in.ts")).takeInOrders();
  const { useProjectStore } = await import("../../stores/project.ts");
  return {
    ...film,
    ...{ useProjectStore, ...(await import("./settings.ts")), ...(await import("./prompts.ts")) },
    ...(await import("./render-state.ts")),
    ...(await import("./render.ts")),
    ...(await import("./slots.ts")),
  };
}

const sent = () => studio.requests.filter(({ channel }) => channel === generate);
const lastSent = () => sent().at(-1)?.argument as CreateRenderRequest;
/**
 * Gives null for a key that was never written.
 */
const kept = (key: string) => JSON.parse(studio.localStorage.getItem(key) ?? "null");
const slot = (path: string) => ({ id: path, path, name: path });

test("a render sends what is set: its references in order, the film's shape, and the film's own world", async () => {
  const window = await openWindow();
  const render = () => window.renderCreateImages(window.usualAngles);
  window.selectMode("characters");
  // Labels and texts go by slot number. Slot 0 has a text though its label isn't "custom"; slot 3
  // is "custom" but has an empty text.
  window.changeSettings({ prompt: "A quay", slotLabels: ["face", "style", "custom", "custom", "style"] });
  window.changeSettings({ customLabelTexts: ["unused", "", "the lamp", "", ""] });
  // Slots 1 and 4 stay empty and are left out of `refs`, yet the others keep the labels of their
  // own numbers: the picture in slot 2 is sent with "the lamp".
  for (const index of [0, 2, 3]) window.changeSlot(index, slot(`/${index}.jpg`));
  await render();
  expect(lastSent()).toMatchObject({
    ...{ model: "characters", prompt: "A quay", imageCount: 1, frameSize: "2.39:1" },
    refs: [
      { path: "/0.jpg", type: "face" },
      { path: "/2.jpg", type: "custom", customInstruction: "the lamp" },
      { path: "/3.jpg", type: "custom" },
    ],
  });
  // Needs a check of its own, as `toMatchObject` lets additional keys pass.
  expect(lastSent()).not.toHaveProperty("worldLoras");

  // The scale of 1.5 is sent as 1.2, and the trigger word goes to the end of the prompt.
  const world = {
    worldName: "Saltmark",
    triggerWord: "slt",
    status: "active",
    loraUrl: "https://w",
    loraScale: 1.5,
  };
  window.useProjectStore.getState().updateWorldBuilder(world as never);
  window.selectMode("char-sheet");
  // A blank prompt makes the sheet be described in words that include the world's name. A shape
  // chosen here goes before the film's.
  window.changeSettings({ prompt: " ", frameSize: "1:1" });
  window.changeSlot(8, slot("/back.jpg"));
  await render();
  expect(lastSent()).toMatchObject({
    prompt: expect.stringMatching(/^Character reference sheet of Saltmark: [\s\S]*, slt$/),
    refs: [{ path: "/back.jpg", type: "other" }],
    ...{ frameSize: "1:1", worldLoras: [{ path: "https://w", scale: 1.2 }] },
  });
  // Its eight panels stand side by side, whatever the film's shape.
  window.changeSettings({ frameSize: "project" });
  await render();
  expect(lastSent().frameSize).toBe("16:9");

  window.selectMode("worlds");
  // In "script" mode the generated prompt is sent instead of `prompt`.
  window.changeSettings({ promptMode: "script", generatedPrompt: "fog, brass" });
  await render();
  expect(lastSent()).toMatchObject({ prompt: "fog, brass, slt", refs: [] });
  const loraUrl = "http://127.0.0.1:5/files/a-stand-in-s.safetensors";
  // A `loraUrl` that points to this computer takes both the lora and its trigger word out of the
  // request.
  window.useProjectStore.getState().updateWorldBuilder({ loraUrl });
  await render();
  expect(lastSent().prompt).toBe("fog, brass");
  expect(lastSent()).not.toHaveProperty("worldLoras");
  window.selectMode("characters");
  // Each mode has its own slots: after two other modes the five of "characters" are back, gaps
  // included.
  expect(window.useCreateSettings.getState().refs.map((ref) => ref?.path)).toEqual([
    "/0.jpg",
    undefined,
    "/2.jpg",
    "/3.jpg",
    undefined,
  ]);
});

test("a photo that is slow to copy finds its slot in another mode, and lets what was put there meanwhile be", async () => {
  const window = await openWindow();
  const locate = () => Promise.resolve(["/phone.heic"]);
  Object.assign(globalThis.window, { desktopChrome: { ask: locate } });
  // Holds the copy back until the test resolves it, so all that happens in between happens while
  // both photos are on their way.
  const copying = Promise.withResolvers<object>();
  studio.answers["image:save-to-project"] = () => copying.promise;
  const photo = { name: "phone.heic", type: "" } as File;
  window.selectMode("characters");
  const drops = [0, 1].map((index) => window.dropPhoto(index, photo));
  // Slot 1 gets another picture while its photo is still being copied; the late copy must not
  // replace it.
  window.changeSlot(1, slot("/chosen.jpg"));
  // Lands in slot 2, as slot 1 is taken and slot 0, though still empty, waits for its photo.
  window.fillFreeSlot("/render.jpg");
  window.selectMode("expand");
  copying.resolve({ success: true, filePath: "/copy.jpg" });
  await Promise.all(drops);
  // The photos were dropped in "characters", so the one slot of "expand" stays empty.
  expect(window.useCreateSettings.getState().refs).toEqual([null]);
  window.selectMode("characters");
  const paths = window.useCreateSettings.getState().refs.map((ref) => ref?.path);
  expect(paths).toEqual(["/copy.jpg", "/chosen.jpg", "/render.jpg", undefined, undefined]);
});

test("what was painted before a batch failed is shown; then the next batch takes its place", async () => {
  const window = await openWindow();
  const orders = keepFakeLedger(studio, generate, () => {
    // Runs when the order is sent, by which time `orders` is assigned and has its first entry. Two
    // pictures are noted as painted before the refusal.
    Object.assign(orders[0]!, { files: ["/1.jpg", "/2.jpg"], progress: { warning: "⚠ 1 photo is gone" } });
    return { success: false, error: "Refused" };
  });
  await window.renderCreateImages([]);
  const half = { outputs: ["/1.jpg", "/2.jpg"], warning: "⚠ 1 photo is gone" };
  await vi.waitFor(() => expect(window.rendered()).toMatchObject(half));
  const fired = () => studio.events.map(([name]) => name).filter((name) => /render/.test(name));
  // The bin is told of the pictures that came, but a failed batch doesn't count as complete.
  expect(fired()).toEqual(["renders-bin-updated"]);

  keepFakeLedger(studio, generate, () => ({ success: true, images: ["/3.jpg"] }));
  await window.renderCreateImages([]);
  await vi.waitFor(() => expect(window.rendered()).toMatchObject({ outputs: ["/3.jpg"], warning: null }));
  // The first event belongs to the failed batch and is left out.
  expect(fired().slice(1)).toEqual(["renders-bin-updated", "image_render_complete"]);
});

test("pictures wait in the film they were made for, and come beside those that are there", async () => {
  const window = await openWindow();
  keepFakeLedger(studio, generate, () => ({ success: true, images: ["/1.jpg"] }));
  await window.renderCreateImages([]);
  await vi.waitFor(() => expect(window.rendered().outputs).toEqual(["/1.jpg"]));

  const painting = Promise.withResolvers<{ success: true }>();
  const orders = keepFakeLedger(studio, generate, () => painting.promise);
  const render = window.renderCreateImages([]);
  // The order has to be in the ledger before the other film is opened, so that it is filed for
  // this one.
  await vi.waitFor(() => expect(orders).toHaveLength(1));
  await window.openRecentProject("/films/Other.qvtr");
  // One picture for an order of two gives the warning below.
  orders[0]!.about = { model: "worlds", imageCount: 2 };
  painting.resolve({ success: true, images: ["/2.jpg"] } as never);
  await render;
  // The batch ended while the other film was open, and that film shows none of it.
  expect(window.rendered().outputs).toEqual([]);
  await window.openRecentProject(harbour);
  const warning = "1 of 2 pictures came.";
  await vi.waitFor(() => expect(window.rendered()).toMatchObject({ outputs: ["/2.jpg"], warning }));
  // Also after the next start.
  expect((await openWindow()).rendered().outputs).toEqual(["/2.jpg"]);
});

test("pictures that were painted before a film had a folder wait in the next one, until it has its own", async () => {
  const window = await openWindow();
  // What is kept from here on has no film's folder to go with yet.
  window.useProjectStore.getState().beginFilm();
  window.keepOutputs(["/loose.jpg"]);
  await window.openRecentProject(harbour);
  expect(window.rendered().outputs).toEqual(["/loose.jpg"]);
  // The film's own picture takes the place of the loose one instead of joining it.
  window.keepOutputs(["/1.jpg"]);
  expect(window.rendered().outputs).toEqual(["/1.jpg"]);
});

test("what was set is found again; what can't be used is as on the first day, and nothing is written", async () => {
  // Nothing is stored at this first start, so these are the defaults.
  const first = (await openWindow()).useCreateSettings.getState();
  expect(first).toMatchObject({
    model: "worlds",
    promptMode: "self",
    imageCount: 1,
    frameSize: "project",
    strength: 65,
  });

  studio.localStorage.setItem("qvtr:create:model", "expand");
  // Two empty references are nothing to go by, so those of the record below are used.
  studio.localStorage.setItem("qvtr:refs-per-model", JSON.stringify({ expand: [null, null] }));
  // The mode in the record gives way to the one under its own key. The count of 3 comes back as 1,
  // and the single label is filled up to five with the defaults.
  const record = {
    model: "characters",
    refs: [slot("/a.jpg")],
    imageCount: 3,
    slotLabels: ["face"],
    prompt: "Fog",
  };
  studio.localStorage.setItem("qvtr:create:state", JSON.stringify(record));
  // Set only after the stored values are in place, so that it counts just what the window writes.
  const write = vi.spyOn(studio.localStorage, "setItem");
  const window = await openWindow();
  await window.loadSavedPrompts();
  expect(window.useCreateSettings.getState()).toMatchObject({
    ...{ model: "expand", refs: [slot("/a.jpg")], imageCount: 1, prompt: "Fog" },
    slotLabels: ["face", "location", "style", "wardrobe", "style"],
  });
  expect(write.mock.calls.filter(([key]) => /create|refs|prompts/.test(key))).toEqual([]);
  // Leaving the mode and coming back must bring the same reference, although it was found in the
  // record.
  window.selectMode("worlds");
  window.selectMode("expand");
  expect(window.useCreateSettings.getState().refs).toEqual([slot("/a.jpg")]);
});

test("one prompt is written at a time, whichever way it was asked for", async () => {
  const window = await openWindow();
  const writing = Promise.withResolvers<object>();
  studio.answers["render:generate-prompt"] = () => writing.promise;
  const first = window.generateCreatePrompt("a quay");
  // Returns at once while the first is being written. If it waited for that one, the test would
  // never get to the line that resolves it.
  await window.generateCreatePrompt("EXT. HARBOUR - DUSK");
  writing.resolve({ success: true, prompt: "fog, brass" });
  await first;
  expect(studio.requests.filter(({ channel }) => channel === "render:generate-prompt")).toHaveLength(1);
  expect(window.useCreateSettings.getState().generatedPrompt).toBe("fog, brass");
  studio.answers["render:generate-prompt"] = { success: false, error: "Refused" };
  await expect(window.generateCreatePrompt("a quay")).rejects.toThrow("Refused");
  // Has to be reset after a failure too, or no further prompt could be asked for.
  expect(window.usePromptWriting.getState().isOn).toBe(false);
});

test("saved prompts are those of the preferences, unless these are empty", async () => {
  studio.localStorage.setItem("qvtr:saved-prompts", JSON.stringify(["local"]));
  studio.answers["preferences:load"] = { savedCreatePrompts: ["dusk", "fog"] };
  const window = await openWindow();
  // Works without a call of `loadSavedPrompts` before it: the list from the preferences is there
  // when the new prompt goes on top. Spaces are trimmed, so the second "rain" adds nothing.
  await window.savePrompt(" rain ");
  await window.savePrompt("rain");
  await window.deletePrompt("fog");
  const prompts = ["rain", "dusk"];
  expect(window.useCreateSettings.getState().savedPrompts).toEqual(prompts);
  expect(kept("qvtr:saved-prompts")).toEqual(prompts);
  expect(studio.requests.findLast(({ channel }) => channel === "preferences:save")?.argument).toEqual({
    savedCreatePrompts: prompts,
  });
  // With an empty list in the preferences, the next window falls back on the copy in
  // `localStorage`.
  studio.answers["preferences:load"] = { savedCreatePrompts: [] };
  const next = await openWindow();
  await next.loadSavedPrompts();
  expect(next.useCreateSettings.getState().savedPrompts).toEqual(prompts);
});
