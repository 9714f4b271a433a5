import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { publishSmallClip } from "../../test/small-clip.ts";
import { setAccessToken } from "../services/access-token.ts";
import { editHandlers } from "./handlers.ts";

test("a clip is filmed again in another light", async () => {
  const sandbox = await startSandbox();
  onTestFinished(() => sandbox.stop());
  const clip = await publishSmallClip(sandbox, 3);
  const short = await publishSmallClip(sandbox);
  const studio = createTestStudio({ env: sandbox.settings });
  setAccessToken(studio, (await sandbox.signIn()).access_token);
  vi.spyOn(console, "log").mockReturnValue();
  vi.spyOn(console, "error").mockReturnValue();
  const restyle = (request: RestyleRequest) =>
    editHandlers(studio)["kling:restyle-clip"](request, studio.page());
  const request = {
    videoPath: path.join(studio.folders.home, "clip.mp4"),
    prompt: "Night",
    duration: 20,
    aspectRatio: "16:9",
  } as const;
  expect(await restyle({ ...request, prompt: "" })).toEqual({
    success: false,
    error: "Missing videoPath or prompt",
  });
  expect(await restyle(request)).toMatchObject({
    success: false,
    error: expect.stringContaining("ENOENT"),
  });

  const place = async (address: string) =>
    fs.writeFileSync(request.videoPath, Buffer.from(await (await fetch(address)).arrayBuffer()));
  await place(short);
  expect(await restyle(request)).toEqual({
    success: false,
    error: "Kling restyles clips of 3 to 10 seconds. This one has 1.0.",
  });
  expect(await sandbox.requests("storage/upload")).toEqual([]);

  await place(clip);
  await sandbox.reply("fal-ai/kling-video", { video: { url: clip } });
  const answer = await restyle(request);
  const folder = path.join(studio.folders.films, "Unsaved Project/Takes/restyle");
  expect(answer).toEqual({ success: true, videoPath: path.join(folder, fs.readdirSync(folder)[0]!) });
  const calls = await sandbox.requests("queue.fal.run/fal-ai/kling-video/o3/pro/video-to-video/edit");
  expect(calls.find(({ method }) => method === "POST")?.body).toEqual({
    video_url: expect.stringContaining("clip.mp4"),
    prompt: "Night",
    strength: 0.7,
    duration: 15,
    aspect_ratio: "16:9",
  });
});
