import { createStore } from "../../stores/create-store.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { keptState } from "./settings.ts";

/** How it stands with the pictures of a film. A render goes on whatever room or film is looked at, and its pictures wait
 *  in the film they were made for. */
export interface CreateRenderState {
  phase: "idle" | "uploading" | "generating" | "done" | "error";
  outputs: readonly string[];
  error: string | null;
  /** What the pictures may lack; it stands until the next render. */
  warning: string | null;
  /** The prompt that was sent, where it wasn't the user's own. */
  sentPrompt: string;
  /** The render that is being waited for. */
  order: string | null;
}

const idle: CreateRenderState = {
  phase: "idle",
  outputs: [],
  error: null,
  warning: null,
  sentPrompt: "",
  order: null,
};

const useRenderStates = createStore<Record<string, CreateRenderState>>(() => {
  const { renderOutputs = [], outputsFilm } = keptState.read();
  if (!Array.isArray(renderOutputs) || renderOutputs.length === 0) return {};
  const film = outputsFilm ? idOfFilmAt(outputsFilm) : "";
  return { [film]: { ...idle, phase: "done", outputs: renderOutputs } };
});

export function useCreateRenderState(): CreateRenderState {
  const film = useProjectStore((state) => state.currentProject?.id) ?? "";
  return useRenderStates((states) => stateIn(states, film));
}

export function createRenderState(film = projectToken()): CreateRenderState {
  return stateIn(useRenderStates.getState(), film ?? "");
}

/** What was painted for no saved film can still be kept in the next one that is opened: it is in reach nowhere else. */
function stateIn(states: Record<string, CreateRenderState>, film: string): CreateRenderState {
  return states[film] ?? states[""] ?? idle;
}

export function changeCreateRender(film: string | null, change: Partial<CreateRenderState>): void {
  useRenderStates.setState({ [film ?? ""]: { ...createRenderState(film), ...change } });
}

/** The pictures shown after the next start. */
export function keepOutputs(outputs: readonly string[], outputsFilm: string | null): void {
  keptState.write({ ...keptState.read(), renderOutputs: outputs.slice(-8), outputsFilm });
  if (outputsFilm === null) changeCreateRender(null, { outputs });
}

export function isRendering(phase: CreateRenderState["phase"]): boolean {
  return phase === "uploading" || phase === "generating";
}
