import type { Studio } from "../studio.ts";

/** The administrator's mailbox. The same host and login serve reading and sending. */
export interface MailConfig {
  host: string;
  port: number;
  user: string;
  password: string;
  /** What the receiver of a reply reads as its sender, beside the address. */
  senderName: string;
}

export function readMailConfig({ env }: Studio): MailConfig {
  if (!env.IMAP_HOST || !env.IMAP_USER) {
    throw new Error("No mailbox is set up on this machine: IMAP_HOST and IMAP_USER are missing.");
  }
  return {
    host: env.IMAP_HOST,
    port: Number.parseInt(env.IMAP_PORT || "993", 10),
    user: env.IMAP_USER,
    password: env.IMAP_PASS ?? "",
    senderName: env.MAIL_SENDER_NAME || "Quillo Zurere",
  };
}
