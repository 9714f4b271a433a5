import { randomUUID } from "node:crypto";
import { readLasting, writeLasting } from "../lasting.ts";
import type { Account } from "./accounts.ts";

export type Row = Record<string, unknown>;
type Reader = Pick<Account, "id" | "email"> | null;

export interface Table {
  /** Every column, with the value a new row has when nothing is said. */
  columns: () => Row;
  /** No two rows agree in all of these. The first one is the primary key. */
  unique: string[][];
  required?: string[];
  mayRead(row: Row, reader: Reader, isAdmin: boolean): boolean;
  mayWrite(row: Row, reader: Reader, isAdmin: boolean): boolean;
}

const now = () => new Date().toISOString();
const never = () => false;
const ownedBy = (column: string) => (row: Row, reader: Reader) =>
  reader !== null && row[column] === reader.id;
/** The studio may send a row without saying whose it is. */
const ownedByOrNobodys = (column: string) => (row: Row, reader: Reader) =>
  reader !== null && (row[column] === null || row[column] === reader.id);

export const tables: Record<string, Table> = {
  profiles: {
    columns: () => ({
      id: null,
      email: null,
      full_name: null,
      is_approved: false,
      invite_type: null,
      invites_remaining: 2,
      zrt_balance: 0,
      created_at: now(),
    }),
    unique: [["id"]],
    required: ["id"],
    mayRead: ownedBy("id"),
    mayWrite: ownedBy("id"),
  },
  beta_feedback: {
    columns: () => ({
      id: randomUUID(),
      user_id: null,
      user_email: null,
      message: null,
      tags: [],
      app_version: null,
      platform: null,
      reply: null,
      replied_at: null,
      created_at: now(),
    }),
    unique: [["id"]],
    required: ["message"],
    mayRead: (row, reader, isAdmin) => isAdmin || ownedBy("user_id")(row, reader),
    mayWrite: (row, reader, isAdmin) => isAdmin || ownedByOrNobodys("user_id")(row, reader),
  },
  beta_invites: {
    columns: () => ({
      id: randomUUID(),
      email: null,
      invited_by: null,
      token: null,
      status: "pending",
      created_at: now(),
    }),
    unique: [["id"], ["token"]],
    required: ["email", "token"],
    mayRead: ownedBy("invited_by"),
    mayWrite: ownedByOrNobodys("invited_by"),
  },
  admin_settings: {
    columns: () => ({ key: null, value: null }),
    unique: [["key"]],
    required: ["key"],
    mayRead: () => true,
    mayWrite: (_row, _reader, isAdmin) => isAdmin,
  },
  admin_emails: {
    columns: () => ({ id: randomUUID(), email: null }),
    unique: [["id"], ["email"]],
    required: ["email"],
    mayRead: (row, reader) => row.email === reader?.email,
    mayWrite: never,
  },
  zrt_challenges_completed: {
    columns: () => ({ id: randomUUID(), user_id: null, challenge_id: null, created_at: now() }),
    unique: [["id"], ["user_id", "challenge_id"]],
    required: ["user_id", "challenge_id"],
    mayRead: ownedBy("user_id"),
    mayWrite: ownedBy("user_id"),
  },
  zrt_transactions: {
    columns: () => ({ id: randomUUID(), user_id: null, amount: 0, description: null, created_at: now() }),
    unique: [["id"]],
    required: ["user_id"],
    mayRead: ownedBy("user_id"),
    mayWrite: ownedBy("user_id"),
  },
};

export function readRows(folder: string, table: string): Row[] {
  return readLasting<Record<string, Row[]>>(folder, "tables", () => ({}))[table] ?? [];
}

export function writeRows(folder: string, table: string, rows: Row[]): void {
  const all = readLasting<Record<string, Row[]>>(folder, "tables", () => ({}));
  writeLasting(folder, "tables", { ...all, [table]: rows });
}

export function isAdmin(folder: string, account: Reader): boolean {
  return readRows(folder, "admin_emails").some((row) => row.email === account?.email);
}

/** What the backend notes by itself about a new account. One that came through Google has no profile yet; the studio
 *  makes it. */
export function welcome(folder: string, account: Account): void {
  const { id, email } = account;
  if (account.data.signup_source === "app") {
    const profile = { ...tables.profiles!.columns(), id, email, is_approved: true, invite_type: "open_beta" };
    writeRows(folder, "profiles", [...readRows(folder, "profiles"), profile]);
  }
  if (email.startsWith("admin@")) {
    const admin = { ...tables.admin_emails!.columns(), email };
    writeRows(folder, "admin_emails", [...readRows(folder, "admin_emails"), admin]);
  }
}
