import { createFalClient, type FalClient } from "@fal-ai/client";
import type { TestSandbox } from "./sandbox.ts";

/** The model host's own client, behind the backend's proxy. */
export function modelHostClient({ settings }: TestSandbox, token: string): FalClient {
  const { BACKEND_URL, BACKEND_PUBLISHABLE_KEY: apikey } = settings;
  return createFalClient({
    proxyUrl: { url: `${BACKEND_URL}/functions/v1/ai-proxy`, when: "always" },
    requestMiddleware: async (request) => ({
      ...request,
      headers: { ...request.headers, authorization: `Bearer ${token}`, apikey },
    }),
  });
}
