import type { Session } from "../sandbox/backend/accounts.ts";
import type { SandboxSettings } from "../sandbox/settings.ts";

/** Who tests sign in as, at the sandbox's own backend. */
export const testUser = { email: "filmmaker@example.com", password: "open sesame" };

type Backend = Pick<SandboxSettings, "BACKEND_URL" | "BACKEND_PUBLISHABLE_KEY">;

/** Does nothing, and answers false, when there is such an account. */
export async function signUp(backend: Backend, email = testUser.email): Promise<boolean> {
  return (await authenticate(backend, "signup", email)).ok;
}

/** Whoever has done the first challenge is offered none soon after the start, over what a test looks at. */
export async function completeFirstChallenge(backend: Backend, email?: string): Promise<void> {
  const { access_token, user } = await signIn(backend, email);
  await fetch(`${backend.BACKEND_URL}/rest/v1/zrt_challenges_completed`, {
    method: "POST",
    headers: {
      apikey: backend.BACKEND_PUBLISHABLE_KEY,
      authorization: `Bearer ${access_token}`,
      "content-type": "application/json",
    },
    body: JSON.stringify({ user_id: user.id, challenge_id: "challenge-first-film" }),
  });
}

export async function signIn(backend: Backend, email = testUser.email): Promise<Session> {
  return (await authenticate(backend, "token?grant_type=password", email)).json();
}

function authenticate(backend: Backend, path: string, email: string): Promise<Response> {
  return fetch(`${backend.BACKEND_URL}/auth/v1/${path}`, {
    method: "POST",
    headers: { apikey: backend.BACKEND_PUBLISHABLE_KEY, "content-type": "application/json" },
    body: JSON.stringify({ email, password: testUser.password, data: { signup_source: "app" } }),
  });
}
