import type { User } from "@supabase/supabase-js";
import { backendClient } from "../backend.ts";
import { useAccountStore } from "../stores/account.ts";
import { type UserProfile, useAuthStore } from "../stores/auth.ts";

async function fetchProfile(userId: string): Promise<UserProfile | null> {
  const { data, error } = await backendClient.from("profiles").select("*").eq("id", userId).single();
  if (error) console.error("[supabase] fetchProfile error:", error.message);
  return data;
}

/** Puts the user's profile into the stores, and answers whether there is one. Who comes through Google for the first
 *  time gets theirs here. */
export async function loadProfile(user: User, { keepName = false } = {}): Promise<boolean> {
  const profile = (await fetchProfile(user.id)) ?? (await createProfile(user));
  if (!profile) return false;
  // Somebody else may be signed in by now.
  if (keepName && useAuthStore.getState().user?.id !== user.id) return false;
  const account = useAccountStore.getState();
  if (!keepName || !account.userEmail) {
    account.setUserProfile(profile.full_name ?? "Filmmaker", profile.email);
  }
  useAuthStore.getState().setProfile(profile);
  return true;
}

async function createProfile({ id, email }: User): Promise<UserProfile | null> {
  await backendClient
    .from("profiles")
    .upsert(
      { id, email, is_approved: true, invite_type: "open_beta" },
      { onConflict: "id", ignoreDuplicates: true },
    );
  return fetchProfile(id);
}
