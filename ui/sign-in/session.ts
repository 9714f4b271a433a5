import type { Session } from "@supabase/supabase-js";
import type { SessionTokens } from "../../bridge/contracts/shell.ts";
import { messageOf } from "../../common/result.ts";
import { backendAnswers, backendClient, dropClientSession } from "../backend.ts";
import { bridge } from "../bridge.ts";
import { remembered } from "../kit/remembered.ts";
import { useAuthStore } from "../stores/auth.ts";
import { loadProfile } from "./profile.ts";

const { auth } = backendClient;
const pauseBetweenTries = 5000;

/** Tokens of which the backend has not said yet whether they are good. They are tried until it does, or until somebody
 *  signs in or out. */
let undecided: SessionTokens | null = null;

/** Opens the studio for who has just signed in. Without a profile it stays closed, and the answer is false. */
export async function enterStudio(session: Session): Promise<boolean> {
  if (!(await loadProfile(session.user))) return false;
  await openStudio();
  return true;
}

/** Ends the session for good, on this computer at once and also without a connection. */
export function signOut(): void {
  const { session } = useAuthStore.getState();
  forgetSession();
  if (session) void auth.admin.signOut(session.access_token);
}

/** Signs in who was signed in when the studio was last open. Done when that is known, or when it can't be known yet. */
export async function restoreSavedSession(): Promise<void> {
  try {
    if (!remembersSignIn()) {
      await bridge()?.authClearSession();
      return;
    }
    const saved = await bridge()?.authLoadSession();
    if (saved?.success) await resume(saved);
  } catch (error) {
    console.warn("[auth] Could not load saved session:", messageOf(error));
  }
}

/** Keeps the main process and the saved session up with the tokens, which the client renews every hour. */
export function followTokens(): void {
  useAuthStore.subscribe(({ session }, { session: before }) => {
    if (session && session.access_token !== before?.access_token) {
      bridge()?.authSyncToken(session.access_token);
    }
  });
  // The client waits for this listener, and fails with it.
  auth.onAuthStateChange((event, renewed) => {
    const { session, setSession } = useAuthStore.getState();
    const isTheirs = !session || session.user.id === renewed?.user.id;
    if (event === "TOKEN_REFRESHED" && renewed && isTheirs) {
      if (session) setSession(renewed);
      // What is on disk is worth nothing now.
      if (remembersSignIn()) saveSession(renewed);
    }
    // Nobody signed out: the client gave up, perhaps only because the backend was too busy.
    if (event === "SIGNED_OUT" && session && !undecided) void resume(session);
  });
  // Unasked, the client renews nothing while the window is hidden.
  void auth.initialize().then(() => auth.startAutoRefresh());
}

async function resume(tokens: SessionTokens): Promise<void> {
  undecided = tokens;
  if (await isDecided(tokens)) return;
  useAuthStore.setState({ isReconnecting: true });
  setTimeout(() => {
    if (undecided === tokens) void resume(tokens);
  }, pauseBetweenTries);
}

async function isDecided(tokens: SessionTokens): Promise<boolean> {
  // The client itself would try for half a minute.
  if (!(await backendAnswers())) return false;
  const { access_token, refresh_token } = tokens;
  const { data, error } = access_token
    ? await auth.setSession({ access_token, refresh_token })
    : await auth.refreshSession({ refresh_token });

  if (undecided !== tokens) {
    // Somebody else signed in meanwhile, or nobody is to be signed in. The client must not hold on to these.
    const { session } = useAuthStore.getState();
    if (session) await auth.setSession(session);
    else forgetSession();
    return true;
  }
  if (data.user) {
    await openStudio();
    void loadProfile(data.user, { keepName: true });
    return true;
  }
  const { status = 0, message = "" } = error ?? {};
  const isRefusal = status >= 400 && status < 500 && status !== 429;
  if (isRefusal) {
    console.warn("[auth] setSession failed — clearing saved session:", message);
    forgetSession();
  }
  return isRefusal;
}

async function openStudio(): Promise<void> {
  undecided = null;
  // The client may have renewed the tokens since they were given to it.
  const { session } = (await auth.getSession()).data;
  if (session) saveSession(session);
  useAuthStore.getState().setSession(session);
}

/** Lets the next start begin signed in. */
function saveSession({ access_token, refresh_token }: Session): void {
  void bridge()?.authSaveSession({ access_token, refresh_token });
}

function forgetSession(): void {
  undecided = null;
  dropClientSession();
  useAuthStore.getState().signOut();
  bridge()?.authSyncToken(null);
  void bridge()?.authClearSession();
}

/** The studio has no switch for it, but an installation may have been told not to. */
function remembersSignIn(): boolean {
  return remembered("qvtr_remember_me", "").read() !== "false";
}
