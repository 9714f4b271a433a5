import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { startSandbox } from "../../test/sandbox.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
afterAll(() => void vi.unstubAllGlobals());

test("two friends can be invited, each once, and are remembered", async () => {
  const { localStorage } = openFakeWindow();
  Object.assign(window, { studioSettings: sandbox.settings });
  const { backendClient } = await import("../backend.ts");
  const { useAuthStore } = await import("./auth.ts");
  const { invitesOf, useAccountStore } = await import("./account.ts");
  const account = useAccountStore.getState;
  const { data } = await backendClient.auth.setSession(await sandbox.signIn("host@example.com"));
  useAuthStore.getState().setSession(data.session);
  account().setUserProfile("Mara", "host@example.com");

  await sandbox.switch({ kind: "fail", endpoint: "send-invite" });
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  await account().sendInvite("ada@example.com");
  expect(complaint).toHaveBeenCalledWith("[invite] sendInvite failed:", account().inviteError);
  expect(account()).toMatchObject({ invites: [], inviteSending: false, inviteError: expect.any(String) });

  vi.spyOn(globalThis, "fetch").mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await account().sendInvite("ada@example.com");
  expect(account().inviteError).toBe("Failed to send invite");

  for (const friend of ["ada", "ada", "Ada", "grace"]) await account().sendInvite(`${friend}@example.com`);
  expect(account().inviteError).toBeNull();
  expect(account().invites).toEqual([
    {
      id: expect.stringMatching(/^[0-9a-f]{32}$/),
      invitedBy: data.user?.id,
      email: "ada@example.com",
      status: "sent",
      sentAt: expect.any(String),
    },
    expect.objectContaining({ email: "Ada@example.com" }),
  ]);
  const mails = await sandbox.requests("functions/v1/send-invite");
  expect(mails.at(-1)?.body).toMatchObject({
    to: "Ada@example.com",
    name: "Ada",
    inviterName: "host@example.com",
  });
  const { data: profile } = await backendClient.from("profiles").select("invites_remaining").single();
  expect(profile).toEqual({ invites_remaining: 0 });

  // The next user of the computer has two places of their own.
  const other = await sandbox.signIn("other@example.com");
  useAuthStore.getState().setSession((await backendClient.auth.setSession(other)).data.session);
  await account().sendInvite("ada@example.com");
  expect(invitesOf(other.user.id, account().invites).map(({ email }) => email)).toEqual(["ada@example.com"]);

  account().cancelInvite(account().invites[0]!.id);
  const stored = JSON.parse(localStorage.getItem("quillo-kestrane-credits")!);
  expect(stored).toEqual({
    state: { userName: "Mara", userEmail: "host@example.com", invites: account().invites },
    version: 2,
  });
});
