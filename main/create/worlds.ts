import fs from "node:fs";
import type {
  WorldTrainingRequest,
  WorldTrainingResult,
  WorldTrainingStatus,
} from "../../bridge/contracts/worlds.ts";
import { messageOf } from "../../common/result.ts";
import { handlers, pushToFirstWindow } from "../handlers.ts";
import { isOnDisk } from "../media/media-files.ts";
import { makeRoom } from "../services/claim-job.ts";
import { askText, inlinePicture } from "../services/gemini/ask.ts";
import { googleAiKey } from "../services/gemini/client.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { lookUpJob, startJob } from "../services/model-host/run-job.ts";
import { upload } from "../services/model-host/upload.ts";
import { answerWithNumber, type OpenTraining, placeJob } from "../services/open-jobs.ts";
import { openMediaRoot } from "../storage/media-folder.ts";
import { type Studio, whileAwake } from "../studio.ts";
import { trainingArchive } from "./worlds-archive.ts";

const trainer = "fal-ai/flux-lora-fast-training";

/** A film's own world is trained at the model host for an hour or more. The film knows the job's number, so its end is
 *  found whenever the studio runs again. */
export function worldHandlers(studio: Studio) {
  const follow = trainingFollower(studio);
  return handlers({
    "world-builder:pick-images": () => pickImages(studio),
    "world-builder:auto-caption": ({ imagePath }) => caption(studio, imagePath),

    async "world-builder:train"(request) {
      try {
        const requestId = await whileAwake(studio, "system", () => orderTraining(studio, request));
        follow.on(requestId);
        return { requestId };
      } catch (error) {
        console.error("[world-builder:train]", error);
        return { error: messageOf(error) };
      }
    },

    async "world-builder:check-status"({ requestId }) {
      const state = await stateOf(studio, requestId).catch((error) => ({
        status: "unknown",
        error: messageOf(error),
      }));
      if (isOver(state)) follow.off(requestId);
      else follow.on(requestId);
      return state;
    },
  });
}

async function pickImages({ desktop }: Studio): Promise<string[]> {
  if (!desktop.windows().length) return [];
  try {
    const { canceled, filePaths } = await desktop.showOpenDialog({
      title: "Select World Builder reference images",
      properties: ["openFile", "multiSelections"],
      filters: [{ name: "Images", extensions: ["jpg", "jpeg", "png", "webp"] }],
    });
    return canceled ? [] : filePaths;
  } catch (error) {
    console.error("[world-builder:pick-images]", error);
    return [];
  }
}

const describeContent =
  "Describe in one sentence what is in this image: its subjects, setting, lighting and composition. " +
  "Do not describe the artistic style or the aesthetic. Use fewer than 20 words. " +
  "Answer with the description alone and nothing else.";

async function caption(studio: Studio, imagePath: string): Promise<string> {
  if (!isOnDisk(imagePath) || !googleAiKey(studio.env)) return "";
  try {
    const picture = inlinePicture(await fs.promises.readFile(imagePath), contentType(imagePath));
    return await askText(studio, { prompt: [picture, { text: describeContent }] });
  } catch (error) {
    console.error("[world-builder:auto-caption]", error);
    return "";
  }
}

function contentType(file: string): string {
  if (/\.jpe?g$/i.test(file)) return "image/jpeg";
  return /\.webp$/i.test(file) ? "image/webp" : "image/png";
}

/** Answers the job's number. */
async function orderTraining(studio: Studio, request: WorldTrainingRequest): Promise<string> {
  const host = connectModelHost(studio);
  const folder = openMediaRoot(studio);
  const archive = await trainingArchive(request);
  if (!archive) throw new Error("No training images found");
  makeRoom(folder);
  const file = new File([archive], "world_training.zip", { type: "application/zip" });
  const url = await upload(host, file, { tag: "world-builder" });
  console.log("[world-builder] ZIP uploaded →", url);
  const input = {
    images_data_url: url,
    trigger_word: request.triggerWord,
    is_style: request.isStyle,
    steps: request.steps,
    rank: 64,
  };
  const orderedAt = new Date(studio.clock.now()).toISOString();
  const job = await placeJob<OpenTraining>(folder, { endpoint: trainer, orderedAt, trains: "world" }, () =>
    startJob(host, trainer, input),
  );
  console.log("[world-builder] Training job submitted, requestId:", job.jobId);
  answerWithNumber(folder, job);
  return job.jobId;
}

/** How it stands with a training. It has failed when the host says so, or when it ended without a file. */
async function stateOf(studio: Studio, requestId: string): Promise<WorldTrainingStatus> {
  // Each time anew, with the token of today.
  const host = connectModelHost(studio);
  const { status, data, refusal } = await lookUpJob<TrainedWeights>(host, trainer, requestId);
  if (status !== "COMPLETED") {
    return { status: status?.toLowerCase() || "unknown", ...(refusal && { error: refusal }) };
  }
  const loraUrl = data?.diffusers_lora_file?.url;
  return loraUrl
    ? { status: "completed", loraUrl }
    : { status: "failed", error: "The training ended without a result." };
}

interface TrainedWeights {
  diffusers_lora_file?: { url?: string };
}

const isOver = ({ status }: WorldTrainingStatus) => status === "completed" || status === "failed";

const betweenLooks = 90_000;

/** Looks now and then how each training stands, and tells the window of its end. */
function trainingFollower(studio: Studio) {
  const followed = new Set<string>();

  async function untilOver(requestId: string): Promise<void> {
    for (;;) {
      await studio.clock.sleep(betweenLooks);
      if (!followed.has(requestId)) return;
      try {
        const state = await stateOf(studio, requestId);
        console.log("[world-builder] Poll status:", state.status);
        if (isOver(state) && followed.delete(requestId)) return tellEnd(studio, requestId, state);
      } catch (error) {
        console.error("[world-builder] Poll error:", error);
      }
    }
  }

  return {
    on(requestId: string): void {
      if (followed.has(requestId)) return;
      followed.add(requestId);
      void untilOver(requestId);
    },
    /** Its end is known. */
    off: (requestId: string) => void followed.delete(requestId),
  };
}

function tellEnd(studio: Studio, requestId: string, { loraUrl, error }: WorldTrainingStatus): void {
  if (loraUrl) {
    const trainedAt = new Date(studio.clock.now()).toISOString();
    const result: WorldTrainingResult = { loraUrl, requestId, trainedAt };
    pushToFirstWindow(studio, "world-builder:training-complete", result);
    studio.desktop.notify({ title: "Your world is ready", body: "CREATE paints with it from now on." });
  } else {
    pushToFirstWindow(studio, "world-builder:training-failed", { requestId });
    studio.desktop.notify({ title: "Your world was not trained", body: error ?? "The training failed." });
  }
}
