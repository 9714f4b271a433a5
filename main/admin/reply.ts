import { createTransport } from "nodemailer";
import type { AdminReply } from "../../bridge/contracts/shell.ts";
import type { Studio } from "../studio.ts";
import { readMailConfig } from "./mail-config.ts";

/** Sends one plain-text mail from the administrator's mailbox. */
export async function sendAdminReply(
  studio: Studio,
  { to, subject, body }: AdminReply,
  port = 465,
): Promise<void> {
  // A line break would begin a header of the sender's choice.
  if (/[\r\n]/.test(to + subject)) {
    throw new Error("The recipient and the subject must each fit on one line.");
  }
  const { host, user, password, senderName } = readMailConfig(studio);
  const transport = createTransport({ host, port, secure: true, auth: { user, pass: password } });
  const { rejected } = await transport.sendMail({
    from: { name: senderName, address: user },
    to,
    subject,
    text: body,
  });
  if (rejected.length > 0) throw new Error(`The mail server refused ${rejected.join(", ")}.`);
}
