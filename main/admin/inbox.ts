import { ImapFlow } from "imapflow";
import { simpleParser } from "mailparser";
import type { AdminMailMessage } from "../../bridge/contracts/shell.ts";
import type { Studio } from "../studio.ts";
import { readMailConfig } from "./mail-config.ts";

/** The newest messages of the administrator's mailbox, newest first. Reading them marks nothing as seen. */
export async function fetchAdminInbox(studio: Studio, count = 20): Promise<AdminMailMessage[]> {
  const { host, port, user, password } = readMailConfig(studio);
  const client = new ImapFlow({
    host,
    port,
    secure: true,
    auth: { user, pass: password },
    connectionTimeout: 15_000,
    // Also the longest silence while it logs in.
    socketTimeout: 10_000,
    disableAutoIdle: true,
    logger: false,
  });
  // Whatever breaks the connection rejects the command in progress, too.
  client.on("error", () => {});
  try {
    await client.connect();
    const { exists } = await client.mailboxOpen("INBOX", { readOnly: true });
    if (exists === 0) return [];
    const range = `${Math.max(1, exists - count + 1)}:${exists}`;
    const found = await client.fetchAll(range, { uid: true, source: true });
    const newestFirst = found.sort((one, other) => other.seq - one.seq);
    return await Promise.all(
      newestFirst.map(({ uid, seq, source }) => readMessage(uid ?? seq, source, studio.clock.now())),
    );
  } catch (error) {
    // The client's own message is only "Command failed".
    const { responseText } = error as { responseText?: string };
    throw responseText ? new Error(responseText) : error;
  } finally {
    client.close();
  }
}

async function readMessage(uid: number, source: Buffer | undefined, now: number): Promise<AdminMailMessage> {
  const readAt = new Date(now).toISOString();
  try {
    // Throws for a message that came without its text, too.
    const mail = await simpleParser(source as Buffer, { skipTextToHtml: true, keepCidLinks: true });
    const body = mail.text ?? "";
    return {
      uid,
      from: mail.from?.text || "(unknown)",
      subject: mail.subject || "(no subject)",
      date: mail.date?.toISOString() ?? readAt,
      preview: body.slice(0, 120).replace(/\s+/g, " ").trim(),
      body,
    };
  } catch {
    return { uid, from: "", subject: "(parse error)", date: readAt, preview: "", body: "" };
  }
}
