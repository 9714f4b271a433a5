import path from "node:path";
import type { Order, OrderKind, OrderKinds } from "../../common/orders.ts";
import { getVideoDuration } from "../media/measure.ts";
import { isOnDisk } from "../media/media-files.ts";
import { isOfPictures, type OpenOrder } from "../services/open-orders.ts";
import { storyboardIn } from "../stills/storyboards.ts";

/** How each kind comes home when the code that was to answer is gone. What is made by a service without jobs doesn't. */
const results: { [Kind in OrderKind]: ResultOfJobs<OrderKinds[Kind]["answer"]> } = {
  audition: {
    // The picture of the cast, from which the tape begins, is a job too.
    isAwaited: (job) => !isOfPictures(job),
    async from(files) {
      const videoPath = files.findLast((file) => file.endsWith(".mp4"));
      if (!videoPath) return undefined;
      return { videoPath, durationSeconds: await getVideoDuration(videoPath), actorUpdates: [] };
    },
  },
  picture: {
    isAwaited: () => true,
    from: async (files) => (files.length > 0 ? { path: files.at(-1) } : undefined),
  },
  storyboard: {
    isAwaited: () => true,
    from: async ([frame]) => (frame ? storyboardIn(path.dirname(frame)) : undefined),
  },
};

interface ResultOfJobs<Answer> {
  isAwaited(job: OpenOrder): boolean;
  /** Undefined where the files are not what was ordered. */
  from(files: string[]): Promise<Answer | undefined>;
}

export function isAwaited({ id, kind }: Order, job: OpenOrder): boolean {
  return job.orderId === id && results[kind].isAwaited(job);
}

export async function answerFromFiles({ kind, files }: Order): Promise<Order["answer"]> {
  const made = await results[kind].from(files.filter(isOnDisk)).catch(() => undefined);
  return made && { success: true, ...made };
}
