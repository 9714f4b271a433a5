import fs from "node:fs";
import path from "node:path";
import { newId } from "../../common/identifiers.ts";
import { isInWork, type NewOrder, type Order, type OrderChange } from "../../common/orders.ts";
import type { ProjectAddress } from "../../common/project.ts";
import { type Failure, messageOf, type Result } from "../../common/result.ts";
import { takeTurns } from "../../common/take-turns.ts";
import { replaceFile } from "../../desktop/replace-file.ts";
import { answering, broadcastToWindows, noProjectOpen, refusalOfOtherFilm } from "../handlers.ts";
import { diskTrouble } from "../media/media-files.ts";
import { type OrderNews, orderInWork } from "../order-in-work.ts";
import { currentFilm } from "../renamed-film.ts";
import { isOfTraining, openJobsIn, strikeOut } from "../services/open-jobs.ts";
import { readJsonSafe } from "../storage/json-file.ts";
import { readManifest } from "../storage/project-manifest.ts";
import { isProject } from "../storage/project-writer.ts";
import type { Studio } from "../studio.ts";
import { answerFromFiles, comesByJobs, isAwaited } from "./results.ts";

/** Everything that is paid for and not yet in its film, one file for each order. It is written down before anything is
 *  asked of a service, and closed when the film that holds the result is saved. */
const ledgers = new WeakMap<Studio, Map<string, Order>>();

function ledgerOf(studio: Studio): Map<string, Order> {
  const known = ledgers.get(studio);
  if (known) return known;
  const orders = [...readOrders(studio), ...olderAnswers(studio)].map((order) => ({
    ...order,
    isLate: !order.answer,
  }));
  const ledger = new Map(orders.map((order) => [order.id, order]));
  ledgers.set(studio, ledger);
  return ledger;
}

/** What all who have asked for an order wait for. */
const answers = new WeakMap<Order, PromiseWithResolvers<Order["answer"]>>();

function answerTo(order: Order): PromiseWithResolvers<Order["answer"]> {
  const answer = answers.get(order) ?? Promise.withResolvers();
  answers.set(order, answer);
  return answer;
}

function readOrders(studio: Studio): Order[] {
  const folder = folderOf(studio);
  const names = fs.existsSync(folder) ? fs.readdirSync(folder) : [];
  return names
    .filter((name) => name.endsWith(".json"))
    .flatMap((name) => readJsonSafe<Order | null>(path.join(folder, name), null) ?? []);
}

/** An older studio kept the answers for unfinished actors by themselves, under names by which they are still asked for. */
function olderAnswers(studio: Studio): Order[] {
  const folder = path.join(studio.folders.data, "unfinished-actors");
  const names = fs.existsSync(folder) ? fs.readdirSync(folder) : [];
  return names.flatMap((name) => {
    const answer =
      name.endsWith(".json") && readJsonSafe<Order["answer"] | null>(path.join(folder, name), null);
    if (!answer) return [];
    const about = { kind: "face", place: name, about: {}, orderedAt: "", folders: [], files: [] } as const;
    const order = { ...about, id: name, answer } as unknown as Order;
    write(studio, order);
    fs.rmSync(path.join(folder, name));
    return order;
  });
}

function folderOf({ folders }: Studio): string {
  return path.join(folders.data, "orders");
}

function fileOf(studio: Studio, id: string): string {
  return path.join(folderOf(studio), `${id}.json`);
}

/** The door through which whatever costs money comes. For a place for which something is made already nothing more is
 *  ordered, however it is worded: whoever asks gets what is on its way. */
export async function keepOrder<Answer extends Result>(
  studio: Studio,
  asked: NewOrder,
  projectPath: ProjectAddress["projectPath"],
  work: () => Promise<Answer>,
): Promise<Answer | Failure> {
  const refusal = refusalOfOtherFilm(studio, { about: { projectPath } });
  if (refusal) return refusal;
  if (projectPath && !studio.project.path) return noProjectOpen;
  // Its name is that of a file.
  if (!/^[\w-]+$/.test(asked.id)) throw new Error(`"${asked.id}" can't name an order`);
  const film = projectPath === undefined ? undefined : studio.project.path;
  const alike = allOrders(studio).filter(
    (order) =>
      order.kind === asked.kind && order.place === asked.place && currentPlace(studio, order) === film,
  );
  const present = alike.find((order) => isInWork(order, studio.clock.now()));
  if (present) {
    if (present.id !== asked.id) tell(studio, { id: asked.id, isClosed: true });
    return answerTo(present).promise as Promise<Answer>;
  }

  const order: Order = {
    ...asked,
    film,
    filmId: film ? readManifest(film).id : undefined,
    orderedAt: new Date(studio.clock.now()).toISOString(),
    folders: [],
    files: [],
  };
  ledgerOf(studio).set(order.id, order);
  try {
    write(studio, order);
  } catch (error) {
    ledgerOf(studio).delete(order.id);
    const why = diskTrouble(error, folderOf(studio)) ?? messageOf(error);
    const refused: Failure = { success: false, error: `${why} So nothing was ordered.` };
    // Whoever has pressed sees it fail.
    tell(studio, order);
    tell(studio, { ...order, answer: refused });
    return refused;
  }
  closeOrders(
    studio,
    alike.flatMap(({ id, answer }) => (answer?.success === false ? id : [])),
  );
  tell(studio, order);
  const given = await workFor(studio, order, () => answering(null, work));
  if (given.success && order.kind === "world") {
    // That was only the number of its training.
    change(studio, order, { isLate: true });
    return given;
  }
  // Whoever goes on after a failure answers that all went well.
  const answer = (order.files.length === 0 && order.setback) || given;
  if (answer.success) end(studio, order, answer as Order["answer"]);
  else {
    order.setback = answer;
    if (hasOpenJob(order)) {
      change(studio, order, { isLate: true });
      void endWithLastJob(studio, order);
    } else end(studio, order, (await answerFromFiles(studio, order)) ?? answer);
  }
  return answerTo(order).promise as Promise<Answer>;
}

/** For an order that no code works for any more: as long as a job is open, it goes on. More than one may see at the same
 *  time that something has come, and a take is made of its clips only once. */
export function endWithLastJob(studio: Studio, order: Order): Promise<void> {
  const inTurn = turns.get(order) ?? takeTurns();
  turns.set(order, inTurn);
  return inTurn(async () => {
    if (order.answer || !order.isLate) return;
    if (!hasOpenJob(order)) {
      end(studio, order, (await answerFromFiles(studio, order)) ?? order.setback ?? cutOff);
    } else if (order.kind === "take" && order.files.length > 0) await takeOfWhatCame(studio, order);
  });
}

const turns = new WeakMap<Order, ReturnType<typeof takeTurns>>();

/** The rest may take long to come, and is another take then. */
async function takeOfWhatCame(studio: Studio, order: Order): Promise<void> {
  const { files } = order;
  const answer = await answerFromFiles(studio, order);
  if (!answer) return;
  adoptOrder(studio, { ...order, id: newId("take"), answer } as Order);
  change(studio, order, { files: order.files.filter((file) => !files.includes(file)) });
}

const cutOff: Failure = { success: false, error: "The studio was closed while this was being made." };

/** What the work does and brings is written into the order. */
export function workFor<Answer>(studio: Studio, order: Order, work: () => Answer): Answer {
  const note = ({ folder, file, whole, progress, setback, answer, isAllOrdered }: OrderNews) => {
    if (isAllOrdered) change(studio, order, { isAllOrdered });
    if (answer) end(studio, order, answer as Order["answer"]);
    if (setback) change(studio, order, { setback: { success: false, error: setback } });
    if (progress) {
      const progressAt = new Date(studio.clock.now()).toISOString();
      Object.assign(order, { progress, progressAt });
      tell(studio, { id: order.id, progress, progressAt } as OrderChange);
    }
    if (folder && !order.folders.includes(folder)) {
      change(studio, order, { folders: [...order.folders, folder] });
    }
    if (whole) {
      const { files, parts } = order;
      change(studio, order, { files: [...files, whole], parts: { ...parts, [whole]: files } });
    }
    if (file && !order.files.includes(file)) {
      // What kept it was overcome.
      const overcome = order.isLate && { setback: undefined };
      change(studio, order, { files: [...order.files, file], ...overcome });
    }
  };
  const ordered = order.kind === "take" ? order.about.ordered : undefined;
  return orderInWork.run({ id: order.id, ordered, note }, work);
}

function end(studio: Studio, order: Order, answer: Order["answer"]): void {
  if (order.answer) return;
  // Without a place there is none that could say why.
  if (answer?.success === false && (answer.canceled || !order.place)) closeOrders(studio, [order.id]);
  else change(studio, order, { answer } as Partial<Order>);
  answerTo(order).resolve(answer);
}

/** As soon as it is there; null for an order that nobody knows any more. */
export async function answerOf(studio: Studio, id: string): Promise<Order["answer"] | null> {
  const order = orderWithId(studio, id);
  return order ? (order.answer ?? answerTo(order).promise) : null;
}

/** Those of the open film, and those that belong to none, whose answers are asked for one by one: voices are big. What is
 *  being filmed concerns every film, because one scene is filmed at a time. */
export function ordersOf(studio: Studio): Order[] {
  followFilm(studio);
  const open = studio.project.path;
  const filming = takesInWork(studio);
  return allOrders(studio).flatMap((order) => {
    if (order.film === undefined) return { ...order, answer: undefined };
    return order.film === open || filming.includes(order) ? order : [];
  });
}

/** What was ordered for the open film before it got its present name. What lies in its folder has moved with it. */
export function followFilm(studio: Studio): void {
  const open = studio.project.path;
  if (!open) return;
  const { id } = readManifest(open);
  for (const order of allOrders(studio)) {
    const { film, filmId } = order;
    if (!film || film === open) continue;
    const isRenamed = id && filmId === id && !isProject(film);
    if (!isRenamed && currentFilm(studio, film) !== open) continue;
    const moved = (place: string) =>
      place.startsWith(film + path.sep) ? path.join(open, path.relative(film, place)) : place;
    change(studio, order, { film: open, folders: order.folders.map(moved), files: order.files.map(moved) });
  }
}

/** Those that end with the studio, unless a job of theirs is open. */
export function ordersInWork(studio: Studio): Order[] {
  return allOrders(studio).filter(({ answer, isLate }) => !answer && !isLate);
}

/** Also by a take that the studio has lost sight of. */
export function isFilmedIn(studio: Studio, folder: string): boolean {
  return allOrders(studio).some(
    ({ kind, answer, folders }) => kind === "take" && !answer && folders.includes(folder),
  );
}

export function takesInWork(studio: Studio): Order[] {
  return ordersInWork(studio).filter(({ kind }) => kind === "take");
}

export function allOrders(studio: Studio): Order[] {
  return [...ledgerOf(studio).values()];
}

export function orderWithId(studio: Studio, id: string | undefined): Order | undefined {
  return id === undefined ? undefined : ledgerOf(studio).get(id);
}

/** For what was ordered, but not through the door of this ledger. */
export function adoptOrder(studio: Studio, order: Order): Order {
  ledgerOf(studio).set(order.id, order);
  change(studio, order, { isLate: true, filmId: order.film ? readManifest(order.film).id : undefined });
  return order;
}

/** What nobody has to know any more: the result is in its film and saved, or the reason why there is none was read. */
export function closeOrders(studio: Studio, ids: string[]): void {
  for (const id of ids) {
    const order = orderWithId(studio, id);
    if (!order) continue;
    ledgerOf(studio).delete(id);
    giveUpTraining(order);
    fs.rmSync(fileOf(studio, id), { force: true });
    tell(studio, { id, isClosed: true });
  }
}

/** A failure is announced once. Whoever doesn't read it at its place would hear of it at every start. */
export function noteTold(studio: Studio, ids: string[]): void {
  for (const order of allOrders(studio)) if (ids.includes(order.id)) change(studio, order, { isTold: true });
}

/** A world that is given up is not to come after all. */
function giveUpTraining({ id, folders }: Order): void {
  for (const folder of folders) {
    const job = openJobsIn(folder).find((job) => isOfTraining(job) && job.orderId === id);
    if (job) strikeOut(folder, job, "nobody wants the world any more");
  }
}

/** The film goes on in another folder, and what is made for it goes along. */
export function moveOrders(studio: Studio, from: string | null, to: string): void {
  const filmId = readManifest(to).id;
  for (const order of allOrders(studio)) {
    if (currentPlace(studio, order) === from) change(studio, order, { film: to, filmId });
  }
}

/** After a sleep another opening frame can be ordered, and both come. */
export function freeOpeningFrames(studio: Studio): void {
  for (const order of ordersInWork(studio)) {
    if (order.kind === "picture" && order.about.slot?.shows === "opening frame") {
      change(studio, order, { isFree: true });
    }
  }
}

/** Whether anything will come of it, whatever becomes of the studio. */
export function hasOpenJob(order: Order): boolean {
  if (!comesByJobs(order)) return false;
  return order.folders.some(
    (folder) => isOutOfReach(folder) || openJobsIn(folder).some((job) => isAwaited(order, job)),
  );
}

/** On a disk that is not there now. A single folder may have been cleared away. */
function isOutOfReach(folder: string): boolean {
  return !fs.existsSync(folder) && !fs.existsSync(path.dirname(folder));
}

function currentPlace(studio: Studio, { film }: Order): string | null | undefined {
  return film ? currentFilm(studio, film) : film;
}

function change(studio: Studio, order: Order, changes: Partial<Order>): void {
  Object.assign(order, changes);
  // Closed meanwhile: what comes of it is nobody's any more.
  if (orderWithId(studio, order.id) !== order) return;
  try {
    write(studio, order);
  } catch (error) {
    // What was ordered is waited for all the same.
    console.error(`[orders] ${order.id} could not be written down: ${messageOf(error)}`);
  }
  tell(studio, order);
}

function write(studio: Studio, { progress, progressAt, isLate, ...order }: Order): void {
  fs.mkdirSync(folderOf(studio), { recursive: true });
  replaceFile(fileOf(studio, order.id), JSON.stringify(order, null, 2));
}

function tell(studio: Studio, news: OrderChange): void {
  if ("kind" in news && news.film === undefined) return;
  broadcastToWindows(studio, "orders:changed", news);
}
