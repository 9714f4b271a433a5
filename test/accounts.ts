import type { Session } from "../sandbox/backend/accounts.ts";
import type { SandboxSettings } from "../sandbox/settings.ts";

/** Who tests sign in as, at the sandbox's own backend. */
export const testUser = { email: "filmmaker@example.com", password: "open sesame" };

type Backend = Pick<SandboxSettings, "BACKEND_URL" | "BACKEND_PUBLISHABLE_KEY">;

/** Does nothing when there is such an account. */
export async function signUp(backend: Backend, email = testUser.email): Promise<void> {
  await authenticate(backend, "signup", email);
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
