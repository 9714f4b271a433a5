import { createClient } from "@supabase/supabase-js";
import { backendAddress, currentSession, goodSession, keepSession, publishableKey } from "./access-token.ts";

const sessionKey = "session";
const memory = new Map<string, string>();

/** The window's one client of the hosted backend. It takes the session from us at every call, and never finds one that
 *  it would have to renew. */
export const backendClient = createClient(backendAddress, publishableKey, {
  auth: {
    storageKey: sessionKey,
    storage: {
      async getItem(key) {
        if (key !== sessionKey) return memory.get(key) ?? null;
        const session = currentSession() && (await goodSession());
        return session && JSON.stringify({ ...session, expires_at: null });
      },
      setItem(key, value) {
        if (key === sessionKey) keepSession(JSON.parse(value));
        else memory.set(key, value);
      },
      removeItem(key) {
        if (key === sessionKey) keepSession(null);
        else memory.delete(key);
      },
    },
    autoRefreshToken: false,
    detectSessionInUrl: false,
  },
});
