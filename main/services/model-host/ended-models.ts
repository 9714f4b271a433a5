import { modelIdOf, modelName, videoModels } from "../../../common/video-models.ts";
import type { Studio } from "../../studio.ts";
import { EndedModelError } from "./errors.ts";

/** Video models that the model host has no more, by their ids. Only an order tells, so they are remembered until the studio
 *  ends. */
export function endedModelsOf(studio: Studio): Set<string> {
  const ended = endedModels.get(studio) ?? new Set();
  endedModels.set(studio, ended);
  return ended;
}

const endedModels = new WeakMap<Studio, Set<string>>();

/** Asked before anything is painted for a film that nobody could make. */
export function assertModelIsThere(studio: Studio, model: string): void {
  const ended = endedModelsOf(studio);
  const id = modelIdOf(model) ?? model;
  if (ended.has(id)) throw new EndedModelError({ status: 410 }, wordsFor(id, ended));
}

/** Remembers a model that was ordered in vain, and names those that film. */
export function withOtherModels(error: unknown, endpoint: string, ended: Set<string>): unknown {
  const model = modelIdOf(endpoint);
  if (!model || !(error instanceof EndedModelError)) return error;
  // One that extends no clips any more may still film.
  if (!endpoint.endsWith("/extend")) ended.add(model);
  return new EndedModelError(error, wordsFor(model, ended));
}

function wordsFor(model: string, ended: Set<string>): string {
  const others = Object.entries(videoModels).filter(
    ([id, { pickupOnly }]) => !pickupOnly && id !== model && !ended.has(id),
  );
  const names = others.map(([id, { label }]) => `${label} (${modelName(id)})`);
  const advice =
    names.length > 0 && `Choose ${new Intl.ListFormat("en", { type: "disjunction" }).format(names)}.`;
  return [`${modelName(model)} is no longer there to film.`, advice].filter(Boolean).join(" ");
}
