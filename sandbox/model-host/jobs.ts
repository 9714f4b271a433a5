/*
 * Plays a queue of model jobs in this process's memory. Submitting starts the work at once and
 * answers before its result is known; later questions find the job by its id in one shared map.
 * The work fills in the job's answer and then marks it done, which is what status and result
 * questions go by. Refusals and errors while checking or making become that answer, so they show
 * when the result is fetched, not at submission.
 */
import { randomInt, randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { isPlayedJob, lostPlayedJob, playedJob } from "../../common/played-jobs.ts";
import type { Answer, Sandbox } from "../service.ts";
import { type Input, type Model, modelNamed } from "./models.ts";
import { Refusal, refusalBySwitch } from "./refusals.ts";

interface Job {
  id: string;
  model: Model;
  address: string;
  /** How often its status was asked. */
  asked: number;
  done: boolean;
  finished: Promise<void>;
  /**
   * Has a status only after a refusal or an error; success brings just a body. `statusOf` relies
   * on this.
   */
  answer: Answer;
  log: { message: string; level: "INFO"; source: "USER"; timestamp: string }[];
}

const jobs = new Map<string, Job>();

export function submit(endpoint: string, input: unknown, sandbox: Sandbox): Answer {
  const model = modelNamed(endpoint);
  if (!model) return { status: 404, body: { detail: `Application "${endpoint}" not found` } };

  const id = playedJob(randomUUID());
  // Keeps only the first two parts of the endpoint: `fal-ai/flux-2-pro/edit` is asked about under
  // `fal-ai/flux-2-pro/requests/`.
  const address = `https://queue.fal.run/${endpoint.split("/").slice(0, 2).join("/")}/requests/${id}`;
  const job: Job = {
    id,
    model,
    address,
    asked: 0,
    done: false,
    finished: Promise.resolve(),
    answer: {},
    log: [],
  };
  jobs.set(id, job);
  // Runs as far as its first await before `submit` returns, so replies and switches are taken in
  // the order of submission. `Object` turns a null or absent input into an empty one.
  job.finished = work(job, endpoint, Object(input), sandbox);
  return { body: { status: "IN_QUEUE", ...addresses(job), queue_position: 0 } };
}

/** A refused job is "completed" like any other. Only its result tells. */
async function work(job: Job, endpoint: string, input: Input, sandbox: Sandbox): Promise<void> {
  const switchName = `model-host/queue.fal.run/${endpoint}`;
  const delay = sandbox.delay(switchName);
  const reply = sandbox.takeReply(switchName);
  const refusal = refusalBySwitch(switchName, input, sandbox);
  const empty = sandbox.takeSwitch("empty-result", switchName);
  say(job, `Loading ${endpoint}`);
  try {
    job.model.check(input);
    // After the check, so that a malformed input is reported first, and before anything is made.
    if (refusal) throw refusal;
    await delay;
    say(job, "Generating");
    const seed = Number.isInteger(input.seed) ? (input.seed as number) : randomInt(1_000_000);
    const output = reply ?? (empty ? job.model.nothing : await job.model.make(input, seed, sandbox));
    say(job, "Finished");
    job.answer = { body: output as object };
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(`[sandbox] ${endpoint}:`, error);
    job.answer =
      error instanceof Refusal
        ? { status: error.status, body: error.body }
        : { status: 500, body: { detail: (error as Error).message } };
  }
  job.done = true;
}

function say(job: Job, message: string): void {
  job.log.push({ message, level: "INFO", source: "USER", timestamp: new Date().toISOString() });
}

/** Pictures are made while the first question for them is open. Videos go through every state, as they do at the real
 *  host, in the time that they take anyway. */
export async function statusOf(id: string, withLogs: boolean): Promise<Answer> {
  const job = jobs.get(id);
  if (!job) return unknown(id);
  // A slow job that has already failed skips the two staged answers below and can be completed at
  // the first question.
  const waits = job.model.slow && !job.answer.status;
  const asked = job.asked++;
  if (waits && asked === 0) return state(job, "IN_QUEUE", { queue_position: 0 });
  const logs = withLogs ? job.log : null;
  if (waits && asked === 1) return state(job, "IN_PROGRESS", { logs });
  // Holds the question open for a second at most. The timer doesn't keep the process alive.
  await Promise.race([job.finished, wait(1000, undefined, { ref: false })]);
  return state(job, job.done ? "COMPLETED" : "IN_PROGRESS", { logs });
}

function state(job: Job, status: "IN_QUEUE" | "IN_PROGRESS" | "COMPLETED", more: object): Answer {
  return { status: status === "COMPLETED" ? 200 : 202, body: { status, ...addresses(job), ...more } };
}

export function resultOf(id: string): Answer {
  const job = jobs.get(id);
  if (!job) return unknown(id);
  const early = { status: 400, body: { detail: "Request is still in progress" } };
  return { ...(job.done ? job.answer : early), headers: { "x-fal-request-id": id } };
}

export function cancel(id: string): Answer {
  const job = jobs.get(id);
  if (!job) return unknown(id);
  if (job.done) return { status: 400, body: { status: "ALREADY_COMPLETED" } };
  return { status: 202, body: { status: "CANCELLATION_REQUESTED" } };
}

function addresses({ id, address }: Job) {
  return {
    request_id: id,
    response_url: address,
    status_url: `${address}/status`,
    cancel_url: `${address}/cancel`,
  };
}

function unknown(id: string): Answer {
  // An id of the played kind that isn't in the map gets its own message and the id header; a
  // foreign id gets neither.
  if (!isPlayedJob(id)) return { status: 404, body: { detail: `Request ${id} not found` } };
  return {
    status: 404,
    body: { detail: `${lostPlayedJob} (status=404)` },
    headers: { "x-fal-request-id": id },
  };
}
