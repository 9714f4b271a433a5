import { openAlbum } from "../media/album.ts";
import { endOf, joinVideos } from "../media/changed-video.ts";
import { probe } from "../media/probe.ts";
import { makeVideo } from "../media/video.ts";
import { fileIn, text } from "./inputs.ts";
import type { Input, Model } from "./models.ts";
import { checkLength, checkValue, Refusal, requireFields } from "./refusals.ts";
import { publish } from "./videos.ts";

/** Google's video model: from words, from a first frame (`image_url`), or from where a video ends (`video_url`). */
export function omniFlash(from?: "image_url" | "video_url"): Model {
  const most = from === "video_url" ? 10 : 15;
  return {
    slow: true,
    nothing: {},
    check(input) {
      requireFields(input, "prompt", ...(from ? [from] : []));
      checkLength(input, "prompt", 20_000);
      checkValue(input, "aspect_ratio", ["16:9", "9:16"]);
      checkValue(input, "resolution", Object.keys(widths));
      checkSeconds(input, input.end_image_url ? 10 : most);
    },
    async make(input, seed, sandbox) {
      const before = await fileIn(input, "video_url", sandbox);
      const made = await makeVideo(
        {
          ...(before ? await probe(before) : sizeOf(input)),
          shots: [{ prompt: text(input.prompt), seconds: Number(input.duration ?? 8) }],
          ...{ seed, sound: true },
          firstFrame: before ? await endOf(before) : await fileIn(input, "image_url", sandbox),
          lastFrame: await fileIn(input, "end_image_url", sandbox),
        },
        openAlbum(sandbox.folder),
      );
      const isNewAlone = before && sandbox.takeSwitch("extension-only", "gemini-omni-flash/v1.2/extend");
      return { video: publish(before && !isNewAlone ? await joinVideos(before, made) : made, sandbox) };
    },
  };
}

/** Other video models want their lengths as texts. */
function checkSeconds({ duration = 8 }: Input, most: number): void {
  if (Number.isInteger(duration) && Number(duration) >= 3 && Number(duration) <= most) return;
  const msg = `Input should be a whole number from 3 to ${most}`;
  throw new Refusal([{ type: "value_error", loc: ["body", "duration"], msg }]);
}

const widths: Record<string, number> = { "360p": 640, "720p": 1280, "1080p": 1920, "4k": 3840 };

function sizeOf({ resolution = "720p", aspect_ratio }: Input): { width: number; height: number } {
  const width = widths[text(resolution)]!;
  const height = (width * 9) / 16;
  return aspect_ratio === "9:16" ? { width: height, height: width } : { width, height };
}
