import { createFalClient, type FalClient } from "@fal-ai/client";
import type { Clock, Studio } from "../../studio.ts";
import { getAccessToken } from "../access-token.ts";
import { ModelHostError } from "./errors.ts";

/** The way to the hosted models, for one operation of the signed-in user. */
export interface ModelHost {
  client: FalClient;
  clock: Clock;
}

/** Every request goes through the backend, which knows the user and holds the model host's key. `accessToken` is
 *  the one that came with the window's request, where there is one. */
export function connectModelHost(studio: Studio, accessToken?: string | null): ModelHost {
  const { BACKEND_URL, BACKEND_PUBLISHABLE_KEY = "" } = studio.env;
  const firstToken = accessToken ?? getAccessToken(studio);
  if (!firstToken) throw new Error("You must be signed in to render.");

  // A long render outlives its token: the window sends a new one in time.
  const { version } = studio.accessToken;
  const currentToken = () => (studio.accessToken.version !== version && getAccessToken(studio)) || firstToken;

  const client = createFalClient({
    credentials: undefined,
    // Outside a browser the client ignores a proxy that is not "always" on, and would call the real host.
    proxyUrl: { url: `${BACKEND_URL}/functions/v1/ai-proxy`, when: "always" },
    requestMiddleware: async (request) => ({
      ...request,
      headers: {
        ...request.headers,
        Authorization: `Bearer ${currentToken()}`,
        apikey: BACKEND_PUBLISHABLE_KEY,
      },
    }),
    fetch: fetchOnce,
  });
  return { client, clock: studio.clock };
}

/** The client repeats by itself whatever fails in a way that it knows, the start of a paid job included. It does not
 *  know this error, so each request is sent once and its sender decides what to do. */
async function fetchOnce(...[address, options]: Parameters<typeof fetch>): Promise<Response> {
  const { status, headers, text } = await send(address, options);
  if (status < 400) return new Response(text || null, { status, headers });
  throw new ModelHostError({
    status,
    body: parsed(text),
    requestId: headers.get("x-fal-request-id") ?? undefined,
  });
}

async function send(address: Parameters<typeof fetch>[0], options: RequestInit = {}) {
  // A question is asked again; an upload may take as long as it needs.
  const signal = options.method === "GET" ? AbortSignal.timeout(60_000) : options.signal;
  try {
    const response = await fetch(address, { ...options, signal });
    // Read here, because a connection can break in the middle of an answer.
    return { status: response.status, headers: response.headers, text: await response.text() };
  } catch (error) {
    // Only the cause is told: the error itself may quote a header.
    const cause = (error as Error).cause;
    throw new ModelHostError({
      reason: `The connection to the model host broke${cause instanceof Error ? ` (${cause.message})` : ""}.`,
    });
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
