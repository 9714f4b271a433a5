import { createHash, randomBytes, randomUUID, scryptSync, timingSafeEqual } from "node:crypto";
import { readLasting, writeLasting } from "../lasting.ts";
import { readToken, signToken } from "./tokens.ts";

export interface Account {
  id: string;
  email: string;
  /** Absent for who came through Google. */
  password?: string;
  provider: "email" | "google";
  /** What the studio said about the account when it was made. */
  data: Record<string, unknown>;
  createdAt: string;
}

/** Something that is exchanged for a session once: a refresh token, a sign-in code or a reset link. */
interface Ticket {
  kind: "refresh" | "code" | "recovery";
  hash: string;
  accountId: string;
  /** Milliseconds; refresh tokens have no end. */
  until?: number;
}

interface Register {
  signingKey: string;
  accounts: Account[];
  tickets: Ticket[];
}

export type Session = ReturnType<typeof startSession>;

const tokenSeconds = 3600;
const ticketMs = 3600_000;

function readRegister(folder: string): Register {
  const register = readLasting<Register | null>(folder, "accounts", () => null);
  if (register) return register;
  const fresh: Register = { signingKey: randomBytes(32).toString("hex"), accounts: [], tickets: [] };
  writeLasting(folder, "accounts", fresh);
  return fresh;
}

function change(folder: string, edit: (register: Register) => void): void {
  const register = readRegister(folder);
  edit(register);
  writeLasting(folder, "accounts", register);
}

export function findAccount(folder: string, email: string): Account | undefined {
  return readRegister(folder).accounts.find((account) => account.email === email.trim().toLowerCase());
}

export function createAccount(
  folder: string,
  { email, password, data = {} }: { email: string; password?: string; data?: Record<string, unknown> },
): Account {
  const account: Account = {
    id: randomUUID(),
    email: email.trim().toLowerCase(),
    provider: password ? "email" : "google",
    data,
    createdAt: new Date().toISOString(),
    ...(password && { password: hashPassword(password) }),
  };
  change(folder, (register) => register.accounts.push(account));
  return account;
}

export function setPassword(folder: string, accountId: string, password: string): void {
  change(folder, ({ accounts }) => {
    const account = accounts.find(({ id }) => id === accountId);
    if (account) account.password = hashPassword(password);
  });
}

export function isPasswordOf(account: Account, password: string): boolean {
  const [salt = "", hash = ""] = account.password?.split(":") ?? [];
  return hash !== "" && timingSafeEqual(Buffer.from(hash, "hex"), scryptSync(password, salt, 32));
}

function hashPassword(password: string): string {
  const salt = randomBytes(16).toString("hex");
  return `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;
}

/** Tokens as the client library reads them. */
export function startSession(folder: string, account: Account) {
  const now = Math.floor(Date.now() / 1000);
  const claims = {
    sub: account.id,
    aud: "authenticated",
    role: "authenticated",
    email: account.email,
    iat: now,
    exp: now + tokenSeconds,
    // Two tokens of the same second are still two tokens.
    session_id: randomUUID(),
  };
  return {
    access_token: signToken(claims, readRegister(folder).signingKey),
    token_type: "bearer",
    expires_in: tokenSeconds,
    expires_at: claims.exp,
    refresh_token: issueTicket(folder, "refresh", account),
    user: describeUser(account),
  };
}

export function describeUser(account: Account) {
  return {
    id: account.id,
    aud: "authenticated",
    role: "authenticated",
    email: account.email,
    email_confirmed_at: account.createdAt,
    app_metadata: { provider: account.provider, providers: [account.provider] },
    user_metadata: account.data,
    identities: [],
    created_at: account.createdAt,
    is_anonymous: false,
  };
}

export function issueTicket(folder: string, kind: Ticket["kind"], account: Account): string {
  const ticket = randomBytes(24).toString("base64url");
  const until = kind === "refresh" ? {} : { until: Date.now() + ticketMs };
  change(folder, ({ tickets }) =>
    tickets.push({ kind, hash: hashOf(ticket), accountId: account.id, ...until }),
  );
  return ticket;
}

/** Whose ticket it is. It can't be used a second time. */
export function redeemTicket(folder: string, kind: Ticket["kind"], ticket: string): Account | undefined {
  const { accounts, tickets } = readRegister(folder);
  const hash = hashOf(ticket);
  const found = tickets.find((item) => item.kind === kind && item.hash === hash);
  if (!found) return undefined;
  change(folder, (register) => {
    register.tickets = register.tickets.filter((item) => item.hash !== hash);
  });
  if (found.until && found.until < Date.now()) return undefined;
  return accounts.find((account) => account.id === found.accountId);
}

export function endSessions(folder: string, account: Account): void {
  change(folder, (register) => {
    register.tickets = register.tickets.filter((ticket) => ticket.accountId !== account.id);
  });
}

function hashOf(ticket: string): string {
  return createHash("sha256").update(ticket).digest("hex");
}

/** Whose access token it is, while it is good. */
export function accountOfToken(folder: string, token: string): Account | undefined {
  const { signingKey, accounts } = readRegister(folder);
  const claims = readToken(token, signingKey);
  return claims ? accounts.find((account) => account.id === claims.sub) : undefined;
}
