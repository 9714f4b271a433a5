import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { expectSignInLink, signInFromLink } from "./sign-in-link.ts";

const setSession = vi.hoisted(() => vi.fn(async () => ({ data: { session: {} } })));
vi.mock("../backend.ts", () => ({ backendClient: { auth: { setSession } } }));
vi.mock("./session.ts", () => ({ enterStudio: async () => true }));

const link = "quillokestrane://auth#access_token=theirs&refresh_token=theirs";
beforeEach(() => {
  vi.useFakeTimers();
  openFakeWindow();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a web page's link signs nobody in; the one that was asked for does, once and within an hour", async () => {
  await signInFromLink(link);
  expectSignInLink();
  vi.advanceTimersByTime(3_700_000);
  await signInFromLink(link);
  expect(setSession).not.toHaveBeenCalled();

  expectSignInLink();
  vi.advanceTimersByTime(600_000);
  await signInFromLink(link);
  await signInFromLink(link);
  expect(setSession).toHaveBeenCalledTimes(1);
});
