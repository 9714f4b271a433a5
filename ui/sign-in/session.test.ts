import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { testUser } from "../../test/accounts.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { startSandbox, type TestSandbox } from "../../test/sandbox.ts";

let sandbox: TestSandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.resetModules();
});
afterAll(() => sandbox.stop());

/** A window that has just loaded, with these tokens on disk. */
async function openWindow(saved: { access_token: string; refresh_token: string }) {
  const main = openFakeWindow();
  const account = { userName: "Mara", userEmail: "mara@example.com", invites: [] };
  main.localStorage.setItem("quillo-kestrane-credits", JSON.stringify({ state: account, version: 2 }));
  Object.assign(window, { studioSettings: sandbox.settings });
  main.answers["auth:load-session"] = { success: true, ...saved };
  const { followTokens, restoreSavedSession } = await import("./session.ts");
  const { backendClient } = await import("../backend.ts");
  const { useAuthStore } = await import("../stores/auth.ts");
  followTokens();
  await restoreSavedSession();
  const isSignedIn = () => useAuthStore.getState().session !== null;
  const isForgotten = () =>
    main.requests.some(({ channel }) => channel === "auth:clear-session") &&
    main.messages.some(({ channel, argument }) => channel === "auth:sync-token" && argument === null);
  return { main, backendClient, isSignedIn, isForgotten };
}

test("who stays signed in keeps the name they gave themselves", async () => {
  const { isSignedIn } = await openWindow(await sandbox.signIn());
  const { useAuthStore } = await import("../stores/auth.ts");
  const { useAccountStore } = await import("../stores/account.ts");
  expect(isSignedIn()).toBe(true);
  await expect.poll(() => useAuthStore.getState().profile?.email).toBe("filmmaker@example.com");
  expect(useAccountStore.getState().userName).toBe("Mara");
});

test("who signs in while an earlier sign-in is still being tried is not taken for its owner", async () => {
  const saved = await sandbox.signIn();
  const { email } = (await sandbox.signIn("ada@example.com")).user;
  const { password } = testUser;
  await sandbox.switch({ kind: "slow", endpoint: "auth/v1/user", seconds: 1 });
  const opening = openWindow(saved);
  await expect.poll(async () => (await sandbox.requests("auth/v1/user")).length).toBeGreaterThan(0);
  const { signIn } = await import("./ways-in.ts");
  await signIn(email, password);
  const { backendClient } = await opening;
  expect((await backendClient.auth.getSession()).data.session?.user.email).toBe(email);
});

const ranOut = `e30.${btoa(JSON.stringify({ exp: 1 }))}.e30`;

test.each([
  [429, false],
  [400, true],
])("a saved sign-in that is answered with %i is forgotten: %s", async (status, forgotten) => {
  const { refresh_token } = await sandbox.signIn();
  await sandbox.switch({ kind: "fail", endpoint: "auth/v1/token", status });
  const { main, isSignedIn, isForgotten } = await openWindow({ access_token: ranOut, refresh_token });
  expect(isSignedIn()).toBe(false);
  expect(isForgotten()).toBe(forgotten);
  if (!forgotten) expect(main.messages).toEqual([]);
});

test.each([
  [429, false],
  [400, true],
])("a token that can't be renewed because of %i ends the session: %s", async (status, ended) => {
  const { backendClient, isSignedIn, isForgotten } = await openWindow(await sandbox.signIn());
  expect(isSignedIn()).toBe(true);

  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 2 * 3600_000 });
  await sandbox.switch({ kind: "fail", endpoint: "auth/v1/token", status });
  const asked = (await sandbox.requests("auth/v1/health")).length;
  await backendClient.auth.refreshSession();
  await expect.poll(async () => (await sandbox.requests("auth/v1/health")).length).toBeGreaterThan(asked);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([isForgotten(), isSignedIn()]).toEqual([ended, !ended]);
});
