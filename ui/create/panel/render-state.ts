import type { Order } from "../../../common/orders.ts";
import { useOrder } from "../../film/orders.ts";
import { createStore } from "../../stores/create-store.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { modeOf } from "./render-modes.ts";
import { keptState, useCreateSettings } from "./settings.ts";

/** What a film's last render has brought. */
export interface Rendered {
  outputs: readonly string[];
  /** What the pictures may lack; it stands until the next render. */
  warning: string | null;
  /** The prompt that was sent, where it wasn't the user's own. */
  sentPrompt: string;
}

const nothing: Rendered = { outputs: [], warning: null, sentPrompt: "" };

const useRendered = createStore<Record<string, Rendered>>(() => {
  const { renderOutputs = [], outputsFilm } = keptState.read();
  if (!Array.isArray(renderOutputs) || renderOutputs.length === 0) return {};
  const film = outputsFilm ? idOfFilmAt(outputsFilm) : "";
  return { [film]: { ...nothing, outputs: renderOutputs } };
});

export function rendered(): Rendered {
  return renderedIn(useRendered.getState(), projectToken() ?? "");
}

/** What was painted for no saved film can still be kept in the next one that is opened: it is in reach nowhere else. */
function renderedIn(films: Record<string, Rendered>, film: string): Rendered {
  return films[film] ?? films[""] ?? nothing;
}

/** For the open film. The pictures are shown after the next start too. */
export function keepOutputs(outputs: readonly string[], more?: Partial<Rendered>): void {
  const { id = "", path = null } = useProjectStore.getState().currentProject ?? {};
  const changed = { ...rendered(), ...more, outputs };
  useRendered.setState({ [id]: changed, ...(path === null && { "": changed }) });
  keptState.write({ ...keptState.read(), renderOutputs: outputs.slice(-8), outputsFilm: path });
}

export interface CreateRender extends Rendered {
  phase: "idle" | "uploading" | "generating" | "done" | "error";
  error?: string;
}

/** How it stands with the pictures of the present mode. */
export function useCreateRender(): CreateRender {
  const film = useProjectStore((state) => state.currentProject?.id) ?? "";
  const made = useRendered((films) => renderedIn(films, film));
  const { model } = useCreateSettings();
  const { inWork, failed } = useOrder("render", model);
  const warning = (inWork ?? failed)?.progress?.warning ?? made.warning;
  if (failed) return { ...made, phase: "error", error: failed.answer.error, warning };
  if (inWork) return { ...made, phase: phaseOf(inWork), warning: inWork.setback?.error ?? warning };
  return { ...made, phase: made.outputs.length > 0 ? "done" : "idle" };
}

function phaseOf({ about, progress, isLate }: Order<"render">): "uploading" | "generating" {
  // Modes without pictures to go by begin with the painting.
  const isUploading = progress ? progress.phase === "uploading" : modeOf(about.model).refSlots > 0;
  return isUploading && !isLate ? "uploading" : "generating";
}

export function isRendering(phase: CreateRender["phase"]): boolean {
  return phase === "uploading" || phase === "generating";
}
