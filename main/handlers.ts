import type { EventChannel, MessageChannel, RequestChannel } from "../bridge/catalogue.ts";
import type { ContractOf, MessageOf, PayloadOf } from "../bridge/contracts.ts";
import type { ProjectAddress } from "../common/project.ts";
import { type Failure, failure } from "../common/result.ts";
import { noteInOrder } from "./order-in-work.ts";
import { currentFilm, followRename } from "./renamed-film.ts";
import type { Studio } from "./studio.ts";

/** Serves one request channel. What it throws rejects the caller's promise. */
export type Handler<Channel extends RequestChannel> = (
  argument: ContractOf<Channel>["takes"],
  request: PageRequest,
) => ContractOf<Channel>["gives"] | Promise<ContractOf<Channel>["gives"]>;

export type Handlers = { [Channel in RequestChannel]?: Handler<Channel> };

export interface PageRequest {
  /** Tells the page that asked; never throws. */
  push<Channel extends EventChannel>(channel: Channel, payload?: PayloadOf<Channel>): void;
  /** The film the window means, where it says so. */
  about?: ProjectAddress;
}

/** Types the handlers of one area by their channels. */
export function handlers<Table extends Handlers>(table: Table): Table {
  return table;
}

/** Hears one-way messages. */
export type Listeners = { [Channel in MessageChannel]?: (message: MessageOf<Channel>) => void };

/** Types the listeners of one area by their channels. */
export function listeners<Table extends Listeners>(table: Table): Table {
  return table;
}

/** One table of all areas' handlers. A channel that two areas serve does not compile. */
export function joinHandlers<Tables extends Handlers[]>(
  ...tables: Repeated<Tables> extends never ? Tables : [ServedTwice<Repeated<Tables>>]
): Joined<Tables> {
  return Object.assign({}, ...tables);
}

type Joined<Tables extends unknown[]> = Tables extends [infer First, ...infer Rest]
  ? First & Joined<Rest>
  : unknown;

type Repeated<Tables extends unknown[]> = Tables extends [infer First, ...infer Rest]
  ? (keyof First & KeysOf<Rest>) | Repeated<Rest>
  : never;
type KeysOf<Tables extends unknown[]> = { [K in keyof Tables]: keyof Tables[K] }[number];
interface ServedTwice<Channel> {
  servedTwice: Channel;
}

/** Sends an event to every live window. A window that goes away meanwhile is skipped. */
export function broadcastToWindows<Channel extends EventChannel>(
  studio: Studio,
  channel: Channel,
  payload?: PayloadOf<Channel>,
): void {
  noteProgress(channel, payload);
  for (const window of studio.desktop.windows()) window.push(channel, payload);
}

/** Whoever looks at the place of an order later finds how far it is. */
export function noteProgress(channel: EventChannel, progress: unknown): void {
  if (channel.endsWith("progress")) noteInOrder({ progress });
}

export function pushToFirstWindow<Channel extends EventChannel>(
  studio: Studio,
  channel: Channel,
  payload?: PayloadOf<Channel>,
): void {
  studio.desktop.windows()[0]?.push(channel, payload);
}

export const noProjectOpen: Failure = {
  success: false,
  error: "No project open",
  kind: "no open film",
};
export const noWindow: Failure = { success: false, error: "No window available" };
/** The user closed a dialog without choosing. */
export const dismissed: Failure = { success: false, canceled: true };

/** Turns what the work throws into an answer, and logs it when `problem` says under which words. */
export async function answering<Answer>(
  problem: string | null,
  work: () => Answer | Promise<Answer>,
): Promise<Answer | Failure> {
  try {
    return await work();
  } catch (error) {
    if (problem) console.error(problem, error);
    return failure(error);
  }
}

/** Why a save must not be written: it belongs to another film than the open one. */
export function refusalOfOtherFilm(studio: Studio, request: Pick<PageRequest, "about">): Failure | null {
  followRename(studio);
  const { path } = studio.project;
  const meant = request.about?.projectPath;
  if (meant === undefined || !path || meant === path) return null;
  if (meant && currentFilm(studio, meant) === path) return null;
  return {
    success: false,
    error: "Another project was opened meanwhile, so this change was not written into it.",
  };
}

/** Serves a request about the open film. Its folder is taken once: whatever is opened meanwhile, the work goes on in
 *  this one. What the work throws becomes the answer, and is logged when `problem` says under which words. */
export async function inOpenFilm<Answer>(
  studio: Studio,
  request: PageRequest,
  work: (film: string) => Answer | Promise<Answer>,
  problem: string | null = null,
): Promise<Answer | Failure> {
  const refusal = refusalOfOtherFilm(studio, request);
  const film = studio.project.path;
  if (!film) return noProjectOpen;
  return refusal ?? answering(problem, () => work(film));
}
