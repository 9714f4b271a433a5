import { mail } from "../mailbox.ts";
import type { Answer, Call, Sandbox } from "../service.ts";
import { escapeHtml, page } from "../site/page.ts";
import {
  type Account,
  accountOfToken,
  createAccount,
  describeUser,
  endSessions,
  findAccount,
  isPasswordOf,
  issueTicket,
  redeemTicket,
  setPassword,
  startSession,
} from "./accounts.ts";
import { welcome } from "./tables.ts";

/** Sign-in as the backend's client library speaks it. */
export function answerAuth(call: Call, sandbox: Sandbox): Answer {
  switch (`${call.method} ${call.path.replace("/auth/v1", "")}`) {
    case "POST /token":
      return signIn(call, sandbox);
    case "POST /signup":
      return signUp(call, sandbox);
    case "POST /recover":
      return sendResetLink(call, sandbox);
    case "GET /health":
      return { body: {} };
    case "GET /user":
      return asAccount(call, sandbox, (account) => ({ body: describeUser(account) }));
    case "PUT /user":
      return asAccount(call, sandbox, (account) => changePassword(call, sandbox, account));
    case "POST /logout":
      return asAccount(call, sandbox, (account) => {
        endSessions(sandbox.folder, account);
        return { status: 204 };
      });
    default:
      return refuse(404, "not_found", "There is no such sign-in operation.");
  }
}

/** The addresses a browser opens, which can't send the backend's key along. */
export const authPages: Record<string, (call: Call, sandbox: Sandbox) => Answer> = {
  "/auth/v1/authorize": askForConsent,
  "/auth/v1/callback": finishConsent,
  "/auth/v1/verify": openResetLink,
};

function signIn(call: Call, sandbox: Sandbox): Answer {
  const { folder } = sandbox;
  const sent = call.json() as Record<string, string | undefined>;
  const grant = call.query.get("grant_type");
  if (grant === "password") {
    const account = findAccount(folder, sent.email ?? "");
    return account && isPasswordOf(account, sent.password ?? "")
      ? { body: startSession(folder, account) }
      : refuse(400, "invalid_credentials", "Invalid login credentials");
  }
  if (grant === "refresh_token") {
    const account = redeemTicket(folder, "refresh", sent.refresh_token ?? "");
    return account
      ? { body: startSession(folder, account) }
      : refuse(400, "refresh_token_not_found", "Invalid Refresh Token: Refresh Token Not Found");
  }
  if (grant === "pkce") {
    const account = redeemTicket(folder, "code", sent.auth_code ?? "");
    return account
      ? { body: startSession(folder, account) }
      : refuse(404, "flow_state_not_found", "invalid flow state, no valid flow state found");
  }
  return refuse(400, "validation_failed", `unsupported_grant_type: ${grant}`);
}

/** Without a session: the studio asks the new user to sign in. */
function signUp(call: Call, { folder }: Sandbox): Answer {
  const {
    email = "",
    password = "",
    data = {},
  } = call.json() as {
    email?: string;
    password?: string;
    data?: Record<string, unknown>;
  };
  if (!isAddress(email)) {
    return refuse(400, "validation_failed", "Unable to validate email address: invalid format");
  }
  if (password.length < 6) return weakPassword();
  if (findAccount(folder, email)) return refuse(422, "user_already_exists", "User already registered");
  const account = createAccount(folder, { email, password, data });
  welcome(folder, account);
  return { body: describeUser(account) };
}

function changePassword(call: Call, { folder }: Sandbox, account: Account): Answer {
  const { password = "" } = call.json() as { password?: string };
  if (password.length < 6) return weakPassword();
  setPassword(folder, account.id, password);
  return { body: describeUser(account) };
}

/** Says nothing about whether there is such an account. */
function sendResetLink(call: Call, sandbox: Sandbox): Answer {
  const { email = "" } = call.json() as { email?: string };
  const account = findAccount(sandbox.folder, email);
  if (account) {
    const link = new URL(`${sandbox.settings.BACKEND_URL}/auth/v1/verify`);
    link.searchParams.set("token", issueTicket(sandbox.folder, "recovery", account));
    link.searchParams.set("redirect_to", redirectOf(call, sandbox));
    mail({ to: account.email, subject: "Reset your password", text: "Set a new password:", link: link.href });
  }
  return { body: {} };
}

function openResetLink(call: Call, sandbox: Sandbox): Answer {
  const account = redeemTicket(sandbox.folder, "recovery", call.query.get("token") ?? "");
  if (account) return redirectWithSession(redirectOf(call, sandbox), sandbox, account, { type: "recovery" });
  return {
    ...page("This link was used or is too old", "<p>Ask for a new one in the studio.</p>"),
    status: 403,
  };
}

function askForConsent(call: Call, sandbox: Sandbox): Answer {
  const provider = call.query.get("provider");
  if (provider !== "google") {
    return refuse(400, "validation_failed", "Unsupported provider: provider is not enabled");
  }
  return page(
    "Continue with Google",
    `<p>This page of the sandbox stands in for Google's. Any address will do.</p>
<form action="callback">
<input type="hidden" name="redirect_to" value="${escapeHtml(redirectOf(call, sandbox))}">
<label>Email <input name="email" type="email" value="filmmaker@example.com" required autofocus></label>
<button>Continue</button>
</form>`,
  );
}

function finishConsent(call: Call, sandbox: Sandbox): Answer {
  const email = call.query.get("email") ?? "";
  if (!isAddress(email)) return refuse(400, "validation_failed", "That is not an email address.");
  const { folder } = sandbox;
  let account = findAccount(folder, email);
  if (!account) {
    account = createAccount(folder, { email });
    welcome(folder, account);
  }
  const redirect = redirectOf(call, sandbox);
  if (!sandbox.takeSwitch("auth-code", call.path)) return redirectWithSession(redirect, sandbox, account);
  const code = issueTicket(folder, "code", account);
  return { status: 302, headers: { location: `${redirect}?${new URLSearchParams({ code })}` } };
}

function redirectWithSession(
  address: string,
  { folder }: Sandbox,
  account: Account,
  more: Record<string, string> = {},
): Answer {
  const { access_token, refresh_token, expires_in, expires_at, token_type } = startSession(folder, account);
  const session = {
    access_token,
    refresh_token,
    expires_in: `${expires_in}`,
    expires_at: `${expires_at}`,
    token_type,
  };
  return { status: 302, headers: { location: `${address}#${new URLSearchParams({ ...session, ...more })}` } };
}

/** Tokens go to the studio and to the maker's own pages, never to an address that somebody else made up. */
function redirectOf(call: Call, { settings }: Sandbox): string {
  const wanted = call.query.get("redirect_to") ?? "";
  const known = ["quillokestrane://", "daredizevero://", `${settings.SITE_URL}/`];
  return known.some((start) => wanted.startsWith(start)) ? wanted : `${settings.SITE_URL}/`;
}

function asAccount(call: Call, { folder }: Sandbox, answer: (account: Account) => Answer): Answer {
  const account = accountOfToken(folder, bearerOf(call));
  return account
    ? answer(account)
    : refuse(401, "bad_jwt", "invalid JWT: unable to parse or verify signature");
}

export function bearerOf(call: Call): string {
  return call.headers.authorization?.replace(/^Bearer /i, "") ?? "";
}

function weakPassword(): Answer {
  const answer = refuse(422, "weak_password", "Password should be at least 6 characters.");
  return { ...answer, body: { ...(answer.body as object), weak_password: { reasons: ["length"] } } };
}

function refuse(status: number, code: string, msg: string): Answer {
  return { status, headers: { "x-supabase-api-version": "2024-01-01" }, body: { code, msg } };
}

function isAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+$/.test(text.trim());
}
