import type { WorldTrainingResult, WorldTrainingStatus } from "../../bridge/contracts/worlds.ts";
import { pushToFirstWindow } from "../handlers.ts";
import { noteInOrder } from "../order-in-work.ts";
import { claimJob } from "../services/claim-job.ts";
import { connectModelHost } from "../services/model-host/connect.ts";
import { lookUpJob } from "../services/model-host/run-job.ts";
import { hasJob, type OpenTraining, strikeOut } from "../services/open-jobs.ts";
import type { Studio } from "../studio.ts";

export const worldTrainer = "fal-ai/flux-lora-fast-training";

/** How it stands with a training. It has failed when the host says so, or when it ended without a file. */
export async function stateOfTraining(studio: Studio, requestId: string): Promise<WorldTrainingStatus> {
  // Each time anew, with the token of today.
  const host = connectModelHost(studio);
  const { status, data, refusal } = await lookUpJob<TrainedWeights>(host, worldTrainer, requestId);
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

/** Looks now and then how a training stands, and tells of its end, unless nobody wants the world any more. */
export async function followTraining(studio: Studio, folder: string, job: OpenTraining): Promise<void> {
  await claimJob(folder, job, { what: "world", isVerdict: () => false }, async () => {
    // It takes an hour or more. A rehearsal is over in a moment.
    for (let pause = 1000; ; pause = Math.min(2 * pause, longestPause)) {
      const state = await stateOfTraining(studio, job.jobId);
      console.log("[world-builder] Poll status:", state.status);
      if (!hasJob(folder, job.jobId)) return;
      if (["completed", "failed"].includes(state.status)) {
        tellEnd(studio, job.jobId, state);
        return strikeOut(folder, job, `the training has ${state.status}`);
      }
      await studio.clock.sleep(pause);
    }
  });
}

const longestPause = 90_000;

function tellEnd(studio: Studio, requestId: string, { loraUrl, error }: WorldTrainingStatus): void {
  if (loraUrl) {
    const trainedAt = new Date(studio.clock.now()).toISOString();
    const world: WorldTrainingResult = { loraUrl, requestId, trainedAt };
    noteInOrder({ answer: { success: true, ...world } });
    pushToFirstWindow(studio, "world-builder:training-complete", world);
    studio.desktop.notify({ title: "Your world is ready", body: "CREATE paints with it from now on." });
  } else {
    noteInOrder({ answer: { success: false, error: `The training failed. ${error ?? ""}`.trim() } });
    pushToFirstWindow(studio, "world-builder:training-failed", { requestId });
    studio.desktop.notify({ title: "Your world was not trained", body: error ?? "The training failed." });
  }
}
