import type { CreateRenderRequest, CreateRenderResult } from "../../../bridge/contracts/create.ts";
import { characterSheetPrompt } from "../../../common/create/character-sheet.ts";
import { newId } from "../../../common/identifiers.ts";
import type { WorldBuilderRecord } from "../../../common/project.ts";
import { failure } from "../../../common/result.ts";
import { accessToken } from "../../backend.ts";
import { bridge, onStudioEvent } from "../../bridge.ts";
import { remembered } from "../../kit/remembered.ts";
import { idOfFilmAt, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { referencesOf } from "./references.ts";
import { type CharacterSheetAngle, type CreateModeId, frameToPaint, modeOf } from "./render-modes.ts";
import { changeCreateRender, createRenderState, isRendering, keepOutputs } from "./render-state.ts";
import { type CreateSettings, selectMode, useCreateSettings } from "./settings.ts";

/** A batch of pictures that was ordered. A reloaded window goes on to wait for it. */
interface RenderOrder {
  id: string;
  model: string;
  projectPath: string | null;
}

const kept = remembered<RenderOrder[]>("qvtr:create:orders", []);
/** Those that this window waits for already. */
const awaited = new Set<string>();

/** Has pictures painted by what is set on the workbench. */
export async function renderCreateImages(sheetAngles: readonly CharacterSheetAngle[]): Promise<void> {
  if (isRendering(createRenderState().phase)) return;
  const settings = useCreateSettings.getState();
  const { currentProject, worldBuilder } = useProjectStore.getState();
  const request: CreateRenderRequest = {
    model: settings.model,
    prompt: promptToSend(settings, worldBuilder),
    imageCount: settings.imageCount,
    frameSize: frameToPaint(settings.model, settings.frameSize, aspectOfFilm()),
    strength: settings.strength,
    refs: referencesOf(settings, sheetAngles),
    ...worldLoras(worldBuilder),
  };
  const order = { id: newId("render"), model: settings.model, projectPath: currentProject?.path ?? null };
  kept.write([...kept.read(), order]);
  await arrival(order, projectToken(), async () =>
    ask({ ...request, accessToken: await accessToken() }, order, false),
  );
}

/** A render that is on goes on; the workbench is free for another one. */
export function turnTo(mode: CreateModeId): void {
  if (mode === useCreateSettings.getState().model) return;
  selectMode(mode);
  changeCreateRender(projectToken(), { phase: "idle", error: null, order: null });
}

/** Goes on to wait for what was ordered before the window was loaded anew. */
export function followCreateRenders(): void {
  for (const order of kept.read()) {
    if (awaited.has(order.id)) continue;
    const film = order.projectPath ? idOfFilmAt(order.projectPath) : null;
    void arrival(order, film, () => ask({ model: order.model, prompt: "" }, order, true));
  }
}

/** A picture of the open film has come that an earlier run of the studio had ordered. */
export function takeInLateRender(picture: string): void {
  const film = projectToken();
  const { order, outputs } = createRenderState(film);
  const projectPath = useProjectStore.getState().currentProject?.path ?? null;
  fireWindowEvent("renders-bin-updated");
  if (order !== null) return;
  // Whatever order was cut off then is no longer worth a word.
  kept.write(kept.read().filter((each) => awaited.has(each.id) || each.projectPath !== projectPath));
  const all = [...outputs, picture];
  changeCreateRender(film, { phase: "done", outputs: all, error: null, warning: null });
  keepOutputs(all, projectPath);
}

export const aspectOfFilm = () => useProjectStore.getState().currentProject?.settings.aspectRatio || "16:9";

function ask(
  request: CreateRenderRequest,
  { id, projectPath }: RenderOrder,
  isRepeat: boolean,
): Promise<CreateRenderResult> {
  return bridge()!.renderGenerate(request, { projectPath, order: id, ...(isRepeat && { isRepeat }) });
}

async function arrival(
  order: RenderOrder,
  film: string | null,
  painted: () => Promise<CreateRenderResult>,
): Promise<void> {
  awaited.add(order.id);
  const phase = modeOf(order.model).refSlots > 0 ? "uploading" : "generating";
  changeCreateRender(film, { phase, error: null, warning: null, outputs: [], order: order.id });
  keepOutputs([], order.projectPath);
  const stopHearing = onStudioEvent("render:progress", (event) => {
    // The user may have turned to something else, and begun another render.
    if (event.order !== order.id || createRenderState(film).order !== order.id) return;
    if (event.message.startsWith("⚠")) changeCreateRender(film, { warning: event.message });
    if (event.phase === "uploading" || event.phase === "generating") {
      changeCreateRender(film, { phase: event.phase });
    }
  });
  const answer: CreateRenderResult = await painted().catch(failure);
  stopHearing();
  kept.write(kept.read().filter(({ id }) => id !== order.id));

  const outputs = answer.images ?? [];
  const present = createRenderState(film).order;
  const isAnotherOn = present !== null && present !== order.id;
  if (outputs.length > 0 || !isAnotherOn) keepOutputs(outputs, order.projectPath);
  if (!answer.success) {
    const error = answer.error || "Unknown error";
    // Google's pictures can't be fetched later.
    if (answer.wasCutOff && !order.model.startsWith("nano-banana")) {
      const warning = `${error} What was ordered by then comes by itself.`;
      return changeCreateRender(film, { warning, ...(!isAnotherOn && { phase: "idle", order: null }) });
    }
    if (isAnotherOn) changeCreateRender(film, { warning: `Render failed: ${error}` });
    else changeCreateRender(film, { phase: "error", error, order: null });
    if (outputs.length > 0) {
      changeCreateRender(film, { outputs });
      fireWindowEvent("renders-bin-updated");
    }
    return;
  }
  const { generatedPrompt } = answer;
  changeCreateRender(film, {
    outputs,
    ...(!isAnotherOn && { phase: "done", error: null, order: null }),
    ...(generatedPrompt && { sentPrompt: generatedPrompt }),
  });
  fireWindowEvent("renders-bin-updated");
  fireWindowEvent("image_render_complete", { model: order.model });
}

function promptToSend(settings: CreateSettings, world: WorldBuilderRecord | null): string {
  const { model, prompt, promptMode, generatedPrompt } = settings;
  const isGenerated = !["characters", "char-sheet"].includes(model) && ["ai", "script"].includes(promptMode);
  const words =
    model === "char-sheet" && !prompt.trim()
      ? characterSheetPrompt(world?.worldName || "the character")
      : isGenerated
        ? generatedPrompt
        : prompt;
  return isActive(world) && world.triggerWord ? `${words}, ${world.triggerWord}` : words;
}

/** More weight than this tears a picture apart. */
const mostWeight = 1.2;

function worldLoras(world: WorldBuilderRecord | null): Pick<CreateRenderRequest, "worldLoras"> {
  if (!isActive(world) || !world.loraUrl) return {};
  return { worldLoras: [{ path: world.loraUrl, scale: Math.min(world.loraScale ?? 1, mostWeight) }] };
}

export function isActive(world: WorldBuilderRecord | null): world is WorldBuilderRecord {
  return world?.status === "active";
}
