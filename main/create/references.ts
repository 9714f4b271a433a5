import type { CreateReferenceInput, CreateRenderRequest } from "../../bridge/contracts/create.ts";
import { referenceLabelTypes } from "../../common/create/reference-labels.ts";
import { isOnDisk } from "../media/media-files.ts";

/** The pictures that a render goes by, and how many of those that were given have been moved or deleted. */
export function usableReferences({ refs = [] }: Pick<CreateRenderRequest, "refs">): {
  references: CreateReferenceInput[];
  missing: number;
} {
  const given = refs
    .map((reference) => (typeof reference === "string" ? { path: reference, type: "location" } : reference))
    .filter(({ path }) => path);
  const references = given.filter(({ path }) => isOnDisk(path));
  return { references, missing: given.length - references.length };
}

/** "@image1: Face Reference, @image2: the red lamp" */
export function labelledImages(references: readonly CreateReferenceInput[]): string {
  return references
    .map((reference, index) => {
      const label = referenceLabelTypes.find(({ id }) => id === reference.type)?.label;
      return `@image${index + 1}: ${ownInstruction(reference) || label || reference.type}`;
    })
    .join(", ");
}

/** A model uses only the pictures that its prompt names. */
export function withImagesNamed(prompt: string, references: readonly CreateReferenceInput[]): string {
  if (references.length === 0 || prompt.includes("@image")) return prompt;
  const images = references.map(
    (reference, index) =>
      `@image${index + 1} (${ownInstruction(reference) || reference.type || "reference"})`,
  );
  return `${prompt}. Use ${images.join(", ")} as visual references.`;
}

const ownInstruction = ({ type, customInstruction }: CreateReferenceInput) =>
  type === "custom" ? customInstruction : undefined;
