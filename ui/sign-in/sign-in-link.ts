import { messageOf } from "../../common/result.ts";
import { backendClient } from "../backend.ts";
import { tellUser } from "../kit/ask.tsx";
import { remembered } from "../kit/remembered.ts";
import { enterStudio } from "./session.ts";

/** When somebody here last set out to sign in through the browser. Any web page can open such a link, with tokens of its
 *  own, and the film-maker would go on in a stranger's account. The link may also be what starts the studio. */
const setOut = remembered("qvtr_browser_sign_in", 0);
const longestWay = 3_600_000;

export function expectSignInLink(): void {
  setOut.write(Date.now());
}

/** Ends a sign-in that went through the browser. The link brings the tokens, or a code to exchange for them; its
 *  scheme makes no difference. */
export async function signInFromLink(url: string): Promise<void> {
  if (!(Date.now() - setOut.read() < longestWay)) {
    console.warn("[deep-link] Nobody here was about to sign in through the browser.");
    return;
  }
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
    } else if (data.session && (await enterStudio(data.session))) return setOut.write(0);
  } catch (error) {
    console.error("[deep-link] handler error:", messageOf(error));
  }
  void tellUser("You could not be signed in through the browser. Please try again.");
}
