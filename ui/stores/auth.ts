import type { Session, User } from "@supabase/supabase-js";
import { createStore } from "./create-store.ts";

/** Who is signed in. The studio shows while there is a session. */
export interface AuthStore {
  session: Session | null;
  user: User | null;
  profile: UserProfile | null;
  /** Until the window knows whether somebody is still signed in from an earlier start. */
  isLoading: boolean;
  /** Somebody was signed in, and the backend could not be asked about them yet. */
  isReconnecting: boolean;
  /** The address of whom the backend signed out; empty when it isn't known. */
  endedFor: string | null;

  setSession(session: Session | null): void;
  setProfile(profile: UserProfile | null): void;
  setIsLoading(isLoading: boolean): void;
  /** Only empties the store; `signOut` of the sign-in ends the session itself. */
  signOut(): void;
}

/** What the backend knows about a user. */
export interface UserProfile {
  id: string;
  email: string;
  full_name: string | null;
  is_approved: boolean;
  invite_type: string | null;
  [column: string]: unknown;
}

export const useAuthStore = createStore<AuthStore>((set) => ({
  session: null,
  user: null,
  profile: null,
  isLoading: true,
  isReconnecting: false,
  endedFor: null,

  setSession: (session) => set({ session, user: session?.user ?? null }),
  setProfile: (profile) => set({ profile }),
  setIsLoading: (isLoading) => set({ isLoading }),
  signOut: () => set({ session: null, user: null, profile: null, isReconnecting: false, endedFor: null }),
}));
