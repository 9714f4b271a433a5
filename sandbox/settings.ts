import { randomBytes } from "node:crypto";

/** What the studio reads from its environment to reach the services. */
export type SandboxSettings = ReturnType<typeof settingsFor>;

/** Keys are made anew for each run, so a service notices a client that still holds another one. */
export function settingsFor(address: string) {
  const key = () => randomBytes(16).toString("hex");
  return {
    /** By this the studio knows that nobody charges for anything, and that what the real services make isn't here. */
    IS_REHEARSAL: "1",
    BACKEND_URL: `${address}/backend`,
    BACKEND_PUBLISHABLE_KEY: `sb_publishable_${key()}`,
    /** An administrator's reminders are sent with it. */
    SUPABASE_SERVICE_ROLE_KEY: `sb_secret_${key()}`,
    // The mailbox is there. Whoever doesn't know this address reads and plants nothing.
    SITE_URL: `${address}/${key()}/site`,
    GEMINI_API_KEY: key(),
    GOOGLE_GEMINI_BASE_URL: `${address}/google`,
    ELEVENLABS_API_KEY: key(),
    ELEVENLABS_BASE_URL: `${address}/voice`,
    REPLICATE_API_TOKEN: key(),
    REPLICATE_BASE_URL: `${address}/face-swap`,
  };
}
