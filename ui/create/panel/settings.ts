import type { ReferenceLabel } from "../../../common/create/reference-labels.ts";
import { remembered } from "../../kit/remembered.ts";
import { createStore } from "../../stores/create-store.ts";
import { type CharacterSheetAngle, type CreateModeId, type FrameSizeChoice, modeOf } from "./render-modes.ts";

/** What is set on the workbench. It is the same for all films, and outlives the window. */

export interface CreateReferenceSlot {
  id: string;
  path: string;
  name: string;
}

export type Slots = (CreateReferenceSlot | null)[];
export type PromptMode = "self" | "ai" | "script" | "saved";

export interface CreateSettings {
  model: CreateModeId;
  /** The references of the present mode. */
  refs: Slots;
  slotLabels: ReferenceLabel[];
  customLabelTexts: string[];
  prompt: string;
  promptMode: PromptMode;
  generatedPrompt: string;
  /** Newest first. */
  savedPrompts: string[];
  imageCount: 1 | 2 | 4;
  frameSize: FrameSizeChoice;
  strength: number;
}

/** The settings as they are kept, and the pictures of the last render. */
export interface CreatePanelStateRecord extends CreateSettings {
  renderOutputs: string[];
  /** The folder of the film that they were made for. */
  outputsFilm: string | null;
}

const usualLabels: readonly ReferenceLabel[] = ["face", "location", "style", "wardrobe", "style"];

export const usualAngles: readonly CharacterSheetAngle[] = [
  "front-facing",
  "expression",
  "side-profile",
  "three-quarter",
  "full-body",
  "detail",
  "other",
  "other",
  "other",
];

export const keptState = remembered<Partial<CreatePanelStateRecord>>("qvtr:create:state", {}, Object);
const keptModel = remembered("qvtr:create:model", "");
const keptRefs = remembered<Record<string, unknown>>("qvtr:refs-per-model", {}, Object);
export const keptPrompts = remembered<unknown>("qvtr:saved-prompts", null);

/** Each mode remembers its own references. */
let refsPerModel: Record<string, unknown> = {};

export const useCreateSettings = createStore<CreateSettings>(() => restoreCreateState());

/** What was set last, without writing anything. What can't be used is as on the first day. */
function restoreCreateState(): CreateSettings {
  const kept = keptState.read();
  refsPerModel = keptRefs.read();
  const { id: model, refSlots } = modeOf(keptModel.read() || String(kept.model));
  const refs =
    [refsPerModel[model], kept.refs].find((refs) => areSlots(refs, refSlots)) ?? emptySlots(refSlots);
  refsPerModel = { ...refsPerModel, [model]: refs };
  const savedPrompts = keptPrompts.read() ?? kept.savedPrompts;
  return {
    model,
    refs,
    slotLabels: listOfFive(kept.slotLabels) ?? [...usualLabels],
    customLabelTexts: listOfFive(kept.customLabelTexts) ?? usualLabels.map(() => ""),
    prompt: kept.prompt || "",
    promptMode: kept.promptMode || "self",
    generatedPrompt: kept.generatedPrompt || "",
    savedPrompts: Array.isArray(savedPrompts) ? savedPrompts : [],
    imageCount: [1, 2, 4].includes(kept.imageCount!) ? kept.imageCount! : 1,
    frameSize: kept.frameSize || "project",
    strength: kept.strength ?? 65,
  };
}

export function changeSettings(change: Partial<CreateSettings>): void {
  useCreateSettings.setState(change);
  const settings = useCreateSettings.getState();
  refsPerModel = { ...refsPerModel, [settings.model]: settings.refs };
  keptState.write({ ...keptState.read(), ...settings });
  keptRefs.write(refsPerModel);
}

/** Changes the references of any mode, the present one or another. */
export function changeRefs(model: CreateModeId, change: (refs: Slots) => Slots): void {
  const { model: present, refs } = useCreateSettings.getState();
  if (model === present) {
    changeSettings({ refs: change(refs) });
  } else {
    refsPerModel = { ...refsPerModel, [model]: change(slotsOf(model)) };
    keptRefs.write(refsPerModel);
  }
}

export function selectMode(model: CreateModeId): void {
  keptModel.write(model);
  changeSettings({ model, refs: slotsOf(model) });
}

/** What a mode that isn't the present one remembers. */
function slotsOf(model: CreateModeId): Slots {
  const { refSlots } = modeOf(model);
  const refs = refsPerModel[model];
  return areSlots(refs, refSlots) ? refs : emptySlots(refSlots);
}

function emptySlots(count: number): Slots {
  return Array.from({ length: count }, () => null);
}

function listOfFive<Item>(value: Item[] | undefined): Item[] | undefined {
  return Array.isArray(value) && value.length === 5 ? value : undefined;
}

function areSlots(value: unknown, length: number): value is Slots {
  return (
    Array.isArray(value) &&
    value.length === length &&
    value.every((slot) => slot === null || typeof Object(slot).path === "string")
  );
}
