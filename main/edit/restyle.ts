import path from "node:path";
import type { RestyleRequest } from "../../bridge/contracts/edit.ts";
import { restyleEndpoint, restyleInput } from "../services/kling/requests.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { orderHostedClip } from "../services/model-host/filmed-clip.ts";
import { uploadFile } from "../services/model-host/upload.ts";
import type { Studio } from "../studio.ts";

/** Films a clip again in another light, weather or style. Answers the path of the restyled clip. */
export async function klingRestyleClip(
  studio: Studio,
  { videoPath, prompt, duration, aspectRatio, outputDir }: RestyleRequest & { outputDir: string },
): Promise<string> {
  const host = connectModelHost(studio);
  console.log("[restyle] Uploading source clip to fal CDN…");
  const source = await uploadFile(host, videoPath, { tag: "restyle", type: "video/mp4", attempts: 1 });
  console.log("[restyle] Uploaded:", source);
  console.log("[restyle] Calling Kling O3 video-to-video…");
  const input = restyleInput(source, prompt, duration, aspectRatio);
  const { videoPath: restyled } = await orderHostedClip(host, {
    endpoint: restyleEndpoint,
    input,
    name: path.join(outputDir, "restyle_"),
    tag: "restyle",
    problem: "No video URL returned from Kling restyle",
  });
  console.log("[restyle] ✓ Done →", restyled);
  return restyled;
}
