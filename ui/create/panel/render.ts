import type { CreateRenderRequest } from "../../../bridge/contracts/create.ts";
import { characterSheetPrompt } from "../../../common/create/character-sheet.ts";
import { isPlayedFile } from "../../../common/played-jobs.ts";
import type { WorldBuilderRecord } from "../../../common/project.ts";
import { counted } from "../../../common/words.ts";
import { accessToken } from "../../access-token.ts";
import { bridge } from "../../bridge.ts";
import type { TakeIn } from "../../film/follow-orders.ts";
import { forgetFailure } from "../../film/orders.ts";
import { placeOrder } from "../../film/place-order.ts";
import { isRehearsal } from "../../kit/rehearsal.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { fireWindowEvent } from "../../window-events.ts";
import { referencesOf } from "./references.ts";
import { type CharacterSheetAngle, type CreateModeId, frameToPaint } from "./render-modes.ts";
import { keepOutputs, rendered } from "./render-state.ts";
import { type CreateSettings, selectMode, useCreateSettings } from "./settings.ts";

/** Has pictures painted by what is set on the workbench. */
export async function renderCreateImages(sheetAngles: readonly CharacterSheetAngle[]): Promise<void> {
  const settings = useCreateSettings.getState();
  const { model, imageCount } = settings;
  const { worldBuilder } = useProjectStore.getState();
  const request: CreateRenderRequest = {
    ...{ model, imageCount },
    prompt: promptToSend(settings, worldBuilder),
    frameSize: frameToPaint(model, settings.frameSize, aspectOfFilm()),
    strength: settings.strength,
    refs: referencesOf(settings, sheetAngles),
    ...worldLoras(worldBuilder),
  };
  keepOutputs([], { warning: null });
  await placeOrder({ kind: "render", place: model, about: { model, imageCount } }, async (address) =>
    bridge()!.renderGenerate({ ...request, accessToken: await accessToken() }, address),
  );
}

/** A render that is on goes on; the workbench is free for another one. */
export function turnTo(mode: CreateModeId): void {
  const { model } = useCreateSettings.getState();
  if (mode === model) return;
  forgetFailure("render", model);
  selectMode(mode);
}

/** Half a batch is paid for too, and shown beside the reason why there is no more. */
export const takeInRender: TakeIn<"render"> = (
  { about: { model, imageCount }, files, progress, answer },
  wasAway,
) => {
  const made = answer?.success ? answer : null;
  const images = made?.images ?? files;
  if (images.length > 0) {
    const outputs = wasAway ? [...new Set([...rendered().outputs, ...images])] : images;
    const sentPrompt = made?.generatedPrompt ?? rendered().sentPrompt;
    const lack = made && images.length < imageCount && `${images.length} of ${imageCount} pictures came.`;
    keepOutputs(outputs, { warning: progress?.warning ?? (lack || null), sentPrompt });
    fireWindowEvent("renders-bin-updated");
  }
  if (made && !wasAway) fireWindowEvent("image_render_complete", { model });
  return {
    text: images.length > 0 ? `${counted(images.length, "picture")} in Create` : "In Create",
    room: "render",
  };
};

export const aspectOfFilm = () => useProjectStore.getState().currentProject?.settings.aspectRatio || "16:9";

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
  return world?.status === "active" && !isFromRehearsal(world);
}

/** The real services can't open what a stand-in has trained. */
export function isFromRehearsal(world: WorldBuilderRecord | null): boolean {
  return !isRehearsal && isPlayedFile(world?.loraUrl ?? "");
}
