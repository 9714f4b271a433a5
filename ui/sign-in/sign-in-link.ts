import { messageOf } from "../../common/result.ts";
import { backendClient } from "../backend.ts";
import { enterStudio, saveSession } from "./session.ts";

/** Ends a sign-in that went through the browser. The link brings the tokens, or a code to exchange for them; its
 *  scheme makes no difference. */
export async function signInFromLink(url: string): Promise<void> {
  try {
    const { hash, searchParams } = new URL(url);
    const fragment = new URLSearchParams(hash.slice(1));
    const [access_token, refresh_token] = [fragment.get("access_token"), fragment.get("refresh_token")];
    const code = searchParams.get("code");
    if (access_token && refresh_token) {
      await finish("setSession", backendClient.auth.setSession({ access_token, refresh_token }));
    } else if (code) {
      await finish("exchangeCodeForSession", backendClient.auth.exchangeCodeForSession(code));
    }
  } catch (error) {
    console.error("[deep-link] handler error:", messageOf(error));
  }
}

type Answer = Awaited<ReturnType<typeof backendClient.auth.setSession>>;

async function finish(
  operation: string,
  asked: Promise<Pick<Answer, "error"> & { data: Pick<Answer["data"], "session"> }>,
) {
  const { data, error } = await asked;
  if (error) console.error(`[deep-link] ${operation} failed:`, error.message);
  if (!data.session) return;
  saveSession(data.session);
  await enterStudio(data.session);
}
