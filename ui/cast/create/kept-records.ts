import { remembered } from "../../kit/remembered.ts";
import { folderOf } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import type { BuilderState } from "../builder/builder-state.ts";
import type { Person } from "../real-person/person-state.ts";
import type { AcceptedVoice, VoiceOptions } from "../voice/voice-choice.ts";
import type { ActorForm } from "./actor-form.ts";
import type { Creation, CreationMethod } from "./creation.ts";
import type { Look } from "./look.ts";
import { type OlderCreation, type SharedCreation, separated, withOneFace } from "./older-creations.ts";

/** What outlives the window of an unfinished actor: words, where their pictures and the recording lie, and under which
 *  names the main process keeps what was ordered. */
export interface KeptCreation {
  place: string;
  method: CreationMethod;
  isOpen: boolean;
  workingActorId: string;
  typed: Partial<ActorForm>;
  begunWith?: Partial<ActorForm>;
  look?: Partial<Look>;
  builder?: Partial<BuilderState>;
  person?: Partial<Person>;
  voice?: AcceptedVoice | null;
  /** Which of the voices was selected, and the line that they were to speak. */
  tried?: { voice: Pick<VoiceOptions, "selected" | "line"> };
  voiceOrders?: Record<string, string[] | undefined>;
  /** The words whose voices were looked at. */
  openVoices?: string | null;
  savedVoiceIds?: string[];
}

export const keptCreations = remembered<Record<string, KeptCreation | undefined>>(
  "qvtr_unfinished_actors",
  {},
  (kept) =>
    Object.fromEntries(
      Object.entries(kept as Record<string, KeptCreation | OlderCreation | SharedCreation>)
        .flatMap(([place, each]) => ("place" in each ? each : separated(place, each)))
        .map((each) => [keyOf(each), "builderVoice" in each ? withOneFace(each as OlderCreation) : each]),
    ),
);

function keyOf({ method, place }: Pick<KeptCreation, "method" | "place">): string {
  return `${method} ${place}`;
}

/** Under which a creation is kept. */
export function keyFor({ method, place }: Creation): string {
  return keyOf({ method, place: lastingName(place) });
}

/** By the film's folder a role is known again in the next window. */
export function lastingName(place: string): string {
  return place.replace(/^role (\S+) /, (_, film) => `role ${folderOf(film)} `);
}

// A film that gets a name, or another one, takes its unfinished actors along.
useProjectStore.subscribe(({ currentProject: film }, { currentProject: before }) => {
  if (!film || film.id !== before?.id || film.path === before.path) return;
  const former = `role ${before.path} `;
  const moved = Object.values(keptCreations.read()).map((each) => {
    const isTheirs = each!.place.startsWith(former);
    const present = isTheirs
      ? { ...each!, place: `role ${film.path} ${each!.place.slice(former.length)}` }
      : each!;
    return [keyOf(present), present];
  });
  keptCreations.write(Object.fromEntries(moved));
});

export function waysKeptAt(place: string): CreationMethod[] {
  const name = lastingName(place);
  return Object.values(keptCreations.read()).flatMap((each) => (each?.place === name ? each.method : []));
}

/** Who is unfinished at a place, by the names that they have so far. */
export function unfinishedNames(place: string): string[] {
  const there = Object.values(keptCreations.read()).filter((each) => each?.place === place);
  const names = there.map((each) => (each!.typed.name || each!.builder?.name || "").trim());
  return [...new Set(names.filter(Boolean))];
}

export function isOfUnfinished(order: string): boolean {
  return JSON.stringify(keptCreations.read()).includes(`"${order}"`);
}
