import path from "node:path";
import type { Order, OrderKind, OrderKinds } from "../../common/orders.ts";
import { getVideoDuration } from "../media/measure.ts";
import { isOnDisk } from "../media/media-files.ts";
import { isOfPictures, type OpenJob } from "../services/open-jobs.ts";
import { storyboardIn } from "../stills/storyboards.ts";

/** Made by a service without jobs: the result comes with its answer or not at all. */
const withoutJobs = { isAwaited: () => false, from: async () => undefined };

const clip = {
  isAwaited: () => true,
  from: async (files: string[]) => (files.length > 0 ? { videoPath: files.at(-1)! } : undefined),
};

const picture = {
  isAwaited: () => true,
  from: async (files: string[]) => (files.length > 0 ? { path: files.at(-1)! } : undefined),
};

/** How each kind comes home when the code that was to answer is gone. */
const results: { [Kind in OrderKind]: ResultOfJobs<Kind> } = {
  audition: {
    // The picture of the cast, from which the tape begins, is a job too.
    isAwaited: (job) => !isOfPictures(job),
    async from(files) {
      const videoPath = files.findLast((file) => file.endsWith(".mp4"));
      if (!videoPath) return undefined;
      return { videoPath, durationSeconds: await getVideoDuration(videoPath), actorUpdates: [] };
    },
  },
  picture,
  frame: picture,
  render: {
    isAwaited: () => true,
    // Where a batch has failed in the middle, the reason stands beside what there is.
    async from(files, { about, setback }) {
      const isWhole = files.length >= about.imageCount || (files.length > 0 && !setback);
      return isWhole ? { images: files } : undefined;
    },
  },
  restyle: clip,
  swap: clip,
  storyboard: {
    isAwaited: () => true,
    from: async ([frame]) => (frame ? storyboardIn(path.dirname(frame)) : undefined),
  },
  // Whoever follows its training answers.
  world: { isAwaited: () => true, from: async () => undefined },
  take: withoutJobs,
  music: withoutJobs,
  sound: withoutJobs,
  score: withoutJobs,
  face: withoutJobs,
  views: withoutJobs,
  view: withoutJobs,
  portraits: withoutJobs,
  voices: withoutJobs,
  clone: withoutJobs,
};

interface ResultOfJobs<Kind extends OrderKind> {
  isAwaited(job: OpenJob): boolean;
  /** Undefined where the files are not what was ordered. */
  from(files: string[], order: Order<Kind>): Promise<OrderKinds[Kind]["answer"] | undefined>;
}

export function comesByJobs({ kind }: Order): boolean {
  return results[kind] !== withoutJobs;
}

export function isAwaited({ id, kind }: Order, job: OpenJob): boolean {
  return job.orderId === id && results[kind].isAwaited(job);
}

export async function answerFromFiles<Kind extends OrderKind>(order: Order<Kind>): Promise<Order["answer"]> {
  const { from } = results[order.kind] as ResultOfJobs<Kind>;
  const made = await from(order.files.filter(isOnDisk), order).catch(() => undefined);
  return made && ({ success: true, ...made } as Order["answer"]);
}
