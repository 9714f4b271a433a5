import type { Service } from "../service.ts";
import { accountOfToken } from "./accounts.ts";
import { answerAuth, authPages, bearerOf } from "./auth.ts";
import { callFunction } from "./functions.ts";
import { callProcedure } from "./procedures.ts";
import { answerTable } from "./rest.ts";

/** The hosted backend: accounts, tables and functions, each under the path that its client library uses. */
export const backend: Service = async (call, sandbox) => {
  const { folder, settings } = sandbox;
  const openInBrowser = call.method === "GET" && authPages[call.path];
  if (openInBrowser) return openInBrowser(call, sandbox);

  const bearer = bearerOf(call);
  const isAdministrator = bearer === settings.SUPABASE_SERVICE_ROLE_KEY;
  const key = call.headers.apikey ?? call.query.get("apikey");
  if (!isAdministrator && key !== settings.BACKEND_PUBLISHABLE_KEY) {
    return { status: 401, body: refusal("Invalid API key") };
  }
  // A slow job is the model host's own matter.
  if (call.path !== "/functions/v1/ai-proxy") await sandbox.delay(`backend${call.path}`);
  if (call.path.startsWith("/auth/v1/")) return answerAuth(call, sandbox);

  // A client that nobody signed in to sends the publishable key in place of a token.
  const isAnonymous = !bearer || bearer === settings.BACKEND_PUBLISHABLE_KEY;
  const account = accountOfToken(folder, bearer) ?? null;
  const isKnown = account !== null || isAdministrator;
  const isFunction = call.path.startsWith("/functions/v1/");
  if (!isKnown && (isFunction || !isAnonymous)) return { status: 401, body: refusal("Invalid JWT") };
  if (isFunction) return callFunction(call, sandbox, isAdministrator);
  if (call.path.startsWith("/rest/v1/rpc/")) return callProcedure(folder, call, account);
  if (call.path.startsWith("/rest/v1/")) return answerTable(folder, call, account);
  return { status: 404, body: refusal("There is no such address") };
};

/** Each client library looks for the words in another place. */
function refusal(message: string) {
  return { code: "401", message, error: message };
}
