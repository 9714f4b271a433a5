import { createClient } from "@supabase/supabase-js";

const { BACKEND_URL, BACKEND_PUBLISHABLE_KEY } = globalThis.window?.studioSettings ?? {};

// A setting that is missing must not keep the window from opening: the backend is then one that can't be reached.
const address = BACKEND_URL || "http://backend.invalid";
const publishableKey = BACKEND_PUBLISHABLE_KEY || "missing";

/** What the client remembers: in memory only, and ours to empty. */
const memory = new Map<string, string>();

/** The window's one client of the hosted backend. */
export const backendClient = createClient(address, publishableKey, {
  auth: {
    storage: {
      getItem: (key) => memory.get(key) ?? null,
      setItem: (key, value) => void memory.set(key, value),
      removeItem: (key) => void memory.delete(key),
    },
    detectSessionInUrl: false,
  },
});

/** From here on nobody is signed in. The client's own way needs the backend for that, and keeps the session when there
 *  is no connection. */
export function dropClientSession(): void {
  memory.clear();
}

/** Whether there is a way to the backend. A refusal is an answer too. */
export async function backendAnswers(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(3000);
    const health = `${address}/auth/v1/health?${new URLSearchParams({ apikey: publishableKey })}`;
    await fetch(health, { mode: "no-cors", cache: "no-store", signal });
    return true;
  } catch {
    return false;
  }
}
