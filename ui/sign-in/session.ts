import type { Session } from "@supabase/supabase-js";
import { messageOf } from "../../common/result.ts";
import {
  accessToken,
  confirmSession,
  currentSession,
  keepSession,
  onSessionChange,
  sessionOfTokens,
} from "../access-token.ts";
import { backendClient } from "../backend.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { readLastFilmAhead } from "../film/last-film.ts";
import { remembered } from "../kit/remembered.ts";
import { useAuthStore } from "../stores/auth.ts";
import { loadProfile } from "./profile.ts";

/** Opens the studio for who has just signed in. Without a profile it stays closed, and the answer is false. */
export async function enterStudio(session: Session): Promise<boolean> {
  if (!(await loadProfile(session.user))) {
    keepSession(null);
    return false;
  }
  saveSession(session);
  openStudio(session);
  return true;
}

/** Ends the session for good, on this computer at once and also without a connection. */
export function signOut(): void {
  const { session } = useAuthStore.getState();
  forgetSession();
  if (session) void backendClient.auth.admin.signOut(session.access_token);
}

/** Signs in who was signed in when the studio was last open. Without a connection they are let in by what the saved
 *  tokens say: the films are on their own disk. Only a refusal of the backend keeps them out. */
export async function restoreSavedSession(): Promise<void> {
  try {
    if (!remembersSignIn()) {
      await bridge()?.authClearSession();
      return;
    }
    const saved = await bridge()?.authLoadSession();
    // Somebody may have signed in while the system asked for the key to its secrets.
    if (!saved?.success || currentSession()) return;
    const session = sessionOfTokens(saved);
    keepSession(session);
    readLastFilmAhead();
    const tooLong = new Promise((resolve) => setTimeout(resolve, longestConfirmation));
    await Promise.race([confirmSession(), tooLong]);
    if (currentSession()?.refresh_token !== session.refresh_token) return;
    if (session.user.id) openStudio(session);
    else useAuthStore.setState({ isReconnecting: true });
  } catch (error) {
    console.warn("[auth] Could not load saved session:", messageOf(error));
  }
}

const longestConfirmation = 2000;

/** Keeps the studio, the main process and the saved session up with the tokens, which last an hour. */
export function followTokens(): void {
  useAuthStore.subscribe(({ session }, { session: before }) => {
    if (session && session.access_token !== before?.access_token) {
      bridge()?.authSyncToken(session.access_token);
    }
  });
  onSessionChange((session, before) => {
    if (session) {
      // What is on disk is worth nothing now.
      if (remembersSignIn()) saveSession(session);
      openStudio(session);
    } else {
      forgetSession();
      useAuthStore.setState({ endedFor: before.user.email ?? "" });
    }
  });
  setInterval(keepUp, pauseBetweenTries);
  const reconnect = () => {
    keepUp();
    const { user, profile } = useAuthStore.getState();
    if (user && !profile) void loadProfile(user, { keepName: true });
  };
  globalThis.addEventListener?.("online", reconnect);
  onStudioEvent("system:did-wake", reconnect);
}

const pauseBetweenTries = 5000;

/** Renews what is about to end, also while nobody asks for it: the main process goes on working with the token. */
function keepUp(): void {
  accessToken().catch(() => {
    // It is tried again soon.
  });
}

function openStudio(session: Session): void {
  const { profile, setSession } = useAuthStore.getState();
  setSession(session);
  useAuthStore.setState({ isReconnecting: false, endedFor: null });
  if (!profile) void loadProfile(session.user, { keepName: true });
}

/** Lets the next start begin signed in. */
function saveSession({ access_token, refresh_token }: Session): void {
  void bridge()?.authSaveSession({ access_token, refresh_token });
}

function forgetSession(): void {
  keepSession(null);
  useAuthStore.getState().signOut();
  bridge()?.authSyncToken(null);
  void bridge()?.authClearSession();
}

/** The studio has no switch for it, but an installation may have been told not to. */
function remembersSignIn(): boolean {
  return remembered("qvtr_remember_me", "").read() !== "false";
}
