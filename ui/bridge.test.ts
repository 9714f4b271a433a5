import { afterEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../test/fake-window.ts";
import { onStudioEvent } from "./bridge.ts";

afterEach(() => vi.unstubAllGlobals());

test("everybody who listens to an event hears it, until they stop", () => {
  const { push } = openFakeWindow();
  const heard: string[] = [];
  const stopFirst = onStudioEvent("system:did-wake", () => heard.push("first"));
  const stopBroken = onStudioEvent("system:did-wake", () => {
    throw new Error("broken");
  });
  const stopSecond = onStudioEvent("system:did-wake", () => heard.push("second"));
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});

  push("system:did-wake");
  expect(heard).toEqual(["first", "second"]);
  expect(complaint).toHaveBeenCalledOnce();

  stopFirst();
  stopFirst();
  stopBroken();
  push("system:did-wake");
  expect(heard).toEqual(["first", "second", "second"]);

  stopSecond();
  push("system:did-wake");
  const stopLate = onStudioEvent("system:did-wake", () => heard.push("late"));
  push("system:did-wake");
  expect(heard).toEqual(["first", "second", "second", "late"]);
  stopLate();
});

test("an event that can't be taken off the bridge still stops being heard, and is heard once", () => {
  const { push } = openFakeWindow();
  const heard: unknown[] = [];
  const listen = () => onStudioEvent("menu:openRecentProject", (path) => heard.push(path));
  listen()();
  push("menu:openRecentProject", "/films/A.qvtr");
  const stop = listen();
  push("menu:openRecentProject", "/films/B.qvtr");
  stop();
  expect(heard).toEqual(["/films/B.qvtr"]);
});
