import { messageOf } from "../../common/result.ts";
import { backendClient } from "../backend.ts";
import { tellUser } from "../kit/ask.tsx";
import { enterStudio } from "./session.ts";

/** Ends a sign-in that went through the browser. The link brings the tokens, or a code to exchange for them; its
 *  scheme makes no difference. */
export async function signInFromLink(url: string): Promise<void> {
  try {
    const { hash, searchParams } = new URL(url);
    const fragment = new URLSearchParams(hash.slice(1));
    const access_token = fragment.get("access_token");
    const refresh_token = fragment.get("refresh_token");
    const tokens = access_token && refresh_token ? { access_token, refresh_token } : null;
    const code = searchParams.get("code");
    if (!tokens && !code) return;

    const { auth } = backendClient;
    const { data, error } = tokens
      ? await auth.setSession(tokens)
      : await auth.exchangeCodeForSession(code as string);
    if (error) {
      const operation = tokens ? "setSession" : "exchangeCodeForSession";
      console.error(`[deep-link] ${operation} failed:`, error.message);
    } else if (data.session && (await enterStudio(data.session))) return;
  } catch (error) {
    console.error("[deep-link] handler error:", messageOf(error));
  }
  void tellUser("You could not be signed in through the browser. Please try again.");
}
