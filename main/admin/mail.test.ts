/*
 * Runs the administrator's mail handlers against servers on this machine: one IMAP server for the
 * whole file, an SMTP server for the reply and a sandbox in place of the backend. Settings reach
 * the code through the environment of a test studio. The list of trusted certificates belongs to
 * the process, not to a studio, so it is set anew before each test, and a test that takes the
 * certificate away does so after everything that needs it.
 */
import type { AddressInfo } from "node:net";
import tls from "node:tls";
import { SMTPServer } from "smtp-server";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { certificate, startImapServer } from "../../test/mail/imap-server.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { adminMailHandlers } from "./mail-handlers.ts";
import { sendAdminReply } from "./reply.ts";

const login = { user: "help@example.com", password: "open sesame" };
/**
 * Taken before the test certificate is added, so that setting this list again withdraws the trust.
 */
const trusted = tls.getCACertificates();
let imap: Awaited<ReturnType<typeof startImapServer>>;

beforeAll(async () => {
  imap = await startImapServer(login);
});
afterAll(() => imap.stop());
beforeEach(() => {
  imap.messages.length = 0;
  // The call replaces the whole list, so the usual certificates have to be handed over again.
  tls.setDefaultCACertificates([...trusted, certificate]);
});

/**
 * Given settings come last and win: { IMAP_PASS: "guess" } changes the password and leaves the
 * host, port and user working.
 */
function administrator(env: Record<string, string> = {}) {
  const studio = createTestStudio({
    env: {
      IMAP_HOST: "localhost",
      IMAP_PORT: String(imap.port),
      IMAP_USER: login.user,
      IMAP_PASS: login.password,
      ...env,
    },
  });
  return { studio, ...adminMailHandlers(studio) };
}

/**
 * Mail separates lines with CRLF, and an empty line ends the headers. The pattern also matches a
 * CRLF that is already there, so none is doubled.
 */
const letter = (headers: string, body: string) => `${headers}\r\n\r\n${body}`.replace(/\r?\n/g, "\r\n");

test("the inbox shows the newest twenty messages, newest first, and marks nothing as read", async () => {
  const { "admin:get-emails": getEmails } = administrator();
  // An empty mailbox is answered before a range is built; for no messages that would be "1:0".
  expect(await getEmails()).toEqual({ success: true, emails: [] });

  // With 50 messages and a count of 20 the range is 31:50, which sorting turns into 50 down to 31.
  for (let number = 1; number <= 50; number++) imap.messages.push(letter(`Subject: ${number}`, "Hello"));
  const { emails } = await getEmails();
  expect(emails.map(({ subject }) => Number(subject))).toEqual(
    Array.from({ length: 20 }, (_, at) => 50 - at),
  );
  // The test server's uids differ from the positions, so 1050 shows that the uid is passed on and
  // not the sequence number 50, the fallback.
  expect(emails[0]?.uid).toBe(1050);
  // SELECT opens a mailbox for writing, STORE changes flags, and fetching BODY[] without PEEK
  // marks a message as seen. None of them may have been sent.
  expect(imap.commands.filter((command) => /^(SELECT|STORE)|BODY\[/.test(command))).toEqual([]);
});

test("every message is shown, whatever it is made of", async () => {
  const { studio, "admin:get-emails": getEmails } = administrator();
  const readAt = new Date(studio.clock.now()).toISOString();
  imap.messages.push(
    letter(
      "From: Ada <ada@example.com>\nSubject: =?utf-8?q?Caf=C3=A9?=\nDate: Sat, 14 Mar 2026 09:26:00 +0100",
      `The  scene\nhangs. ${"Help! ".repeat(40)}`,
    ),
    letter("Content-Type: text/html; charset=utf-8", "<p>Dark <b>&amp;</b> stormy</p>"),
    null,
  );
  const { emails } = await getEmails();
  // Newest first turns the order of sending round: the message without any text was pushed last
  // and comes first.
  const [lost, html, plain] = emails;
  expect(plain).toMatchObject({
    from: '"Ada" <ada@example.com>',
    subject: "Café",
    date: "2026-03-14T08:26:00.000Z",
  });
  // The body is cut to 120 characters before its white space is collapsed, so a preview may end up
  // shorter than 120 but not longer.
  expect(plain?.preview).toMatch(/^The scene hangs\. Help! .{80,}$/);
  expect(plain?.preview.length).toBeLessThanOrEqual(120);
  const nobody = { from: "(unknown)", subject: "(no subject)", date: readAt };
  expect(html).toMatchObject({ ...nobody, body: "Dark & stormy" });
  // A message that can't be parsed keeps its place and its uid, so one broken letter doesn't cost
  // the administrator the others.
  expect(lost).toEqual({
    uid: 1003,
    from: "",
    subject: "(parse error)",
    date: readAt,
    preview: "",
    body: "",
  });
});

test("a wrong password, an unknown certificate and a missing mailbox are told", async () => {
  const failureOf = async (env: Record<string, string>) => {
    const { "admin:get-emails": getEmails } = administrator(env);
    return getEmails();
  };
  // The handler resolves even when it fails, with an empty list beside the error. The text is the
  // server's own answer, which the inbox prefers to the client's general message.
  expect(await failureOf({ IMAP_PASS: "guess" })).toEqual({
    success: false,
    error: "Wrong name or password",
    emails: [],
  });
  // An empty host counts as a missing one and is refused before a connection is tried.
  expect(await failureOf({ IMAP_HOST: "" })).toMatchObject({ error: expect.stringContaining("IMAP_HOST") });
  tls.setDefaultCACertificates(trusted);
  expect(await failureOf({})).toMatchObject({ error: expect.stringContaining("self-signed certificate") });
});

test("a reply leaves as plain text from the mailbox's own address", async () => {
  const received: string[] = [];
  const server = new SMTPServer({
    secure: true,
    key: certificate,
    cert: certificate,
    onAuth({ username, password }, _, answer) {
      const isRight = username === login.user && password === login.password;
      answer(isRight ? null : new Error("Wrong name or password"), { user: username });
    },
    // Recipients are answered one by one, so a letter to two can be accepted for one and refused
    // for the other. Sending must fail then, too, and name the refused address.
    onRcptTo: ({ address }, _, answer) =>
      answer(address.startsWith("gone") ? new Error("Nobody there") : null),
    async onData(stream, _, answer) {
      received.push(Buffer.concat(await stream.toArray()).toString());
      answer();
    },
  });
  // A client that goes away because it does not trust the certificate.
  server.on("error", () => {});
  await new Promise<void>((resolve) => server.listen(0, "localhost", resolve));
  const { port } = server.server.address() as AddressInfo;

  const { studio } = administrator({ MAIL_SENDER_NAME: "The studio" });
  const reply = { to: "ada@example.com", subject: "Your scene", body: "It runs again." };
  // Called directly because the handler passes no port on, and this server listens on a free one.
  // Failures therefore arrive as rejections here, not as results.
  await sendAdminReply(studio, reply, port);
  expect(received[0]).toContain(
    "From: The studio <help@example.com>\r\nTo: ada@example.com\r\nSubject: Your scene",
  );
  expect(received[0]).toMatch(/text\/plain.*It runs again\./s);

  // A line break in a header would begin another one: the first subject would add a Bcc line of
  // its own.
  for (const [change, problem] of [
    [{ subject: "Hi\r\nBcc: everybody@example.com" }, "one line"],
    [{ to: "ada@example.com\neve@example.com" }, "one line"],
    [{ to: "ada@example.com, gone@example.com" }, "refused gone@example.com"],
  ] as const) {
    await expect(sendAdminReply(studio, { ...reply, ...change }, port)).rejects.toThrow(problem);
  }
  tls.setDefaultCACertificates(trusted);
  await expect(sendAdminReply(studio, reply, port)).rejects.toThrow("self-signed certificate");
  await new Promise<void>((resolve) => server.close(resolve));
});

test("the backend reminds the invited, and its refusal is told", async () => {
  const sandbox = await startSandbox();
  const remind = (env: Record<string, string>) => {
    const { "admin:send-reminder": send } = administrator(env);
    return send({ to: "eve@example.com", name: "Eve", token: "ab12" });
  };
  expect(await remind(sandbox.settings)).toEqual({ success: true });
  expect(await sandbox.requests("send-invite")).toMatchObject([
    { body: { type: "reminder", to: "eve@example.com", name: "Eve", inviteToken: "ab12" } },
  ]);
  // The wrong key comes after the sandbox's settings and replaces theirs. Any text will do as the
  // error, as long as there is some.
  expect(await remind({ ...sandbox.settings, SUPABASE_SERVICE_ROLE_KEY: "guess" })).toMatchObject({
    success: false,
    error: expect.stringMatching(/.+/),
  });
  await sandbox.stop();
});
