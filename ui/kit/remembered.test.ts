import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { RememberedTexts } from "../../common/preferences.ts";
import { openFakeWindow } from "../../test/fake-window.ts";

let studio: ReturnType<typeof openFakeWindow>;
beforeEach(() => {
  vi.useFakeTimers();
  studio = openFakeWindow();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** What the main process has on the disk by now. */
const onDisk = () => Object.assign({}, ...studio.messages.map(({ argument }) => argument)) as RememberedTexts;

/** Each start of the window reads what is there anew. */
async function start(remembered: RememberedTexts) {
  Object.assign(window, { studioSettings: { remembered } });
  vi.resetModules();
  const module = await import("./remembered.ts");
  return {
    draft: module.remembered<Record<string, string>>("draft", {}),
    room: module.remembered("room", "write"),
  };
}

test("after a crash the window knows what it remembered last, and what it forgot", async () => {
  const { draft, room } = await start({});
  draft.write({ name: "A" });
  room.write("cast");
  vi.runAllTimers();
  // So much had the browser written down when the power went.
  const old = ["draft", "room", "qvtr_remembered_versions"].map((key) => [
    key,
    studio.localStorage.getItem(key),
  ]);
  for (const name of ["Ad", "Ada"]) draft.write({ name });
  room.forget();
  vi.runAllTimers();
  const texts = onDisk();
  for (const [key, text] of old) studio.localStorage.setItem(key!, text!);

  const next = await start(texts);
  expect([next.draft.read(), next.room.read()]).toEqual([{ name: "Ada" }, "write"]);
  next.draft.write({ name: "Ada L." });
  const without = await start(texts);
  expect(without.draft.read()).toEqual({ name: "Ada L." });
});

test("what the browser has no room for is read here and at the next start", async () => {
  const { draft, room } = await start({});
  draft.write({ name: "old" });
  studio.localStorage.isFull = true;
  draft.write({ name: "Ada" });
  expect(draft.read()).toEqual({ name: "Ada" });
  studio.localStorage.isFull = false;
  room.write("cast");
  vi.runAllTimers();
  expect((await start(onDisk())).draft.read()).toEqual({ name: "Ada" });
});
