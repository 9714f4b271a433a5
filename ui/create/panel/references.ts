import type { CreateReferenceInput } from "../../../bridge/contracts/create.ts";
import type { CharacterSheetAngle } from "./render-modes.ts";
import type { CreateSettings } from "./settings.ts";

/** The filled slots in their order, and what each picture stands for. */
export function referencesOf(
  { model, refs, slotLabels, customLabelTexts }: CreateSettings,
  sheetAngles: readonly CharacterSheetAngle[],
): CreateReferenceInput[] {
  return refs.flatMap((slot, index) => {
    if (!slot) return [];
    const { path } = slot;
    if (model === "char-sheet") return { path, type: sheetAngles[index] || "other" };
    if (model !== "characters") return { path, type: "location" };
    const type = slotLabels[index] || "style";
    const customInstruction = type === "custom" && customLabelTexts[index];
    return customInstruction ? { path, type, customInstruction } : { path, type };
  });
}
