import fs from "node:fs";
import path from "node:path";
import type { SessionTokens } from "../../bridge/contracts/shell.ts";
import { messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

const secretName = "session";

/** The sign-in that outlives the run, kept as a secret. Older installations left it in a plain file, which is
 *  read until the next save removes it. */
export function savedSessionHandlers(studio: Studio) {
  const { secrets } = studio.desktop;
  const sessionFilePath = path.join(studio.folders.data, "quillo-kestrane-session.json");

  return handlers({
    async "auth:save-session"({ access_token, refresh_token }) {
      try {
        await secrets.write(secretName, JSON.stringify({ access_token, refresh_token }));
        fs.rmSync(sessionFilePath, { force: true });
        return { success: true };
      } catch (error) {
        console.error("[auth] Failed to save session:", messageOf(error));
        return { success: false };
      }
    },

    async "auth:load-session"() {
      try {
        const stored =
          (await secrets.read(secretName)) ??
          (fs.existsSync(sessionFilePath) ? fs.readFileSync(sessionFilePath, "utf8") : null);
        const tokens: Partial<SessionTokens> = stored ? JSON.parse(stored) : {};
        if (!tokens.refresh_token) return { success: false };
        console.log("[auth] Found persisted session on disk");
        const { access_token = "", refresh_token } = tokens;
        return { success: true, access_token, refresh_token };
      } catch (error) {
        // A parser quotes what it could not read, and that would be the tokens.
        const reason = error instanceof SyntaxError ? "the saved session is damaged" : messageOf(error);
        console.error("[auth] Failed to load session:", reason);
        return { success: false };
      }
    },

    async "auth:clear-session"() {
      try {
        await secrets.remove(secretName);
        fs.rmSync(sessionFilePath, { force: true });
        return { success: true };
      } catch (error) {
        console.error("[auth] Failed to clear session:", messageOf(error));
        return { success: false };
      }
    },
  });
}
