import { afterAll, expect, test } from "vitest";
import { modelHostClient } from "../../test/model-host-client.ts";
import { startSandbox } from "../../test/sandbox.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

const modelHost = (token: string) => modelHostClient(sandbox, token);

test("only a signed-in user reaches the model host, and only the model host", async () => {
  const signedOut = modelHost("nobody").queue.submit("fal-ai/flux-2-pro", { input: { prompt: "A door" } });
  await expect(signedOut).rejects.toMatchObject({ status: 401 });

  const { access_token } = await sandbox.signIn();
  const url = await modelHost(access_token).storage.upload(new Blob(["a picture"], { type: "text/plain" }));
  expect(await (await fetch(url)).text()).toBe("a picture");
  const [initiated] = await sandbox.requests("model-host/rest.fal.ai/storage/upload/initiate");
  expect(initiated).toMatchObject({ status: 200, headers: { authorization: "(hidden)" } });

  const elsewhere = await fetch(`${sandbox.settings.BACKEND_URL}/functions/v1/ai-proxy`, {
    headers: {
      authorization: `Bearer ${access_token}`,
      apikey: sandbox.settings.BACKEND_PUBLISHABLE_KEY,
      "x-fal-target-url": "https://elsewhere.example/fal.run",
    },
  });
  expect(elsewhere.status).toBe(412);
});

test("a switch for one model leaves the others alone", async () => {
  const client = modelHost((await sandbox.signIn()).access_token);
  await sandbox.switch({ kind: "expired-token", endpoint: "fal-ai/flux-2-pro" });
  const input = { prompt: "A door" };
  await expect(client.queue.submit("fal-ai/flux/schnell", { input })).resolves.toBeDefined();
  await expect(client.queue.submit("fal-ai/flux-2-pro", { input })).rejects.toMatchObject({ status: 401 });
});
