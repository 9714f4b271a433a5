import type { CreatePromptRequest } from "../../bridge/contracts/create.ts";

/** Asks a language model to write for a picture model. The user's own words stand last. */
export function promptEngineer({ model, input, imageLabels }: CreatePromptRequest): string {
  const { role, rules, inputs } = (engineers[model] ?? textToImage)(imageLabels);
  const numbered = [...rules, promptOnly].map((rule, index) => `${index + 1}. ${rule}`);
  return [role, `RULES:\n${numbered.join("\n")}`, ...inputs, `USER'S DESCRIPTION: ${input}`].join("\n\n");
}

interface Engineer {
  role: string;
  rules: string[];
  /** What it must know beside the description. */
  inputs: string[];
}

const engineers: Record<string, (imageLabels?: string) => Engineer> = {
  characters: (imageLabels) => ({
    role: "You are a prompt engineer for Flux 2 Pro Edit, a picture model that works from up to 9 reference images, addressed in the prompt as @image1, @image2 … in upload order.",
    rules: [
      "Refer to every image by its @imageN token and say what role it plays: face or identity, location or environment, style or lighting, wardrobe, prop.",
      "Weave the tokens into descriptive sentences. Don't list them.",
      "Say explicitly what to do: put the character of one image into the setting of another, in the outfit of a third, in the style of a fourth.",
      "60 to 100 words.",
      "Never use the verbs preserve, maintain or keep: the tokens imply that.",
      "When no style reference is given, name a style precisely: the school of a named film-maker, a named film stock. Never use vague words such as cinematic or moody.",
    ],
    inputs: [`REFERENCE IMAGES: ${imageLabels || "no reference images provided"}`],
  }),
  expand: () => ({
    role: "You are a prompt engineer for a picture model that edits one reference image, which it receives as @image1.",
    rules: [
      "Refer to the input as @image1.",
      "Say plainly what changes and what stays.",
      "When the environment or the background changes, anchor the subject: ask to keep the subject of @image1 in the same position.",
      "40 to 80 words.",
      "Name styles precisely and avoid vague words.",
    ],
    inputs: ["The reference image is @image1, attached by the user."],
  }),
};

const textToImage = (): Engineer => ({
  role: "You are a prompt engineer for Flux, a text-to-image model.",
  rules: [
    "Order: Subject → Key visual detail → Lighting → Environment → Style/Mood → Technical quality.",
    "Weighted keyword clusters separated by commas, not prose.",
    "Under 75 words.",
    "Name styles precisely: a design movement, the school of a film-maker, a film stock. Never use vague words.",
    "For character subjects, physical descriptors come first (hair, face, skin, wardrobe), then environment and lighting.",
    "No negatives in the prompt: those belong to a negative prompt.",
  ],
  inputs: [],
});

const promptOnly = "Answer with the prompt text only, without preamble, explanation or surrounding quotes.";

/** Has a scene told in plain words rewritten so that every reference plays its part. */
export function castPromptRewrite(imageLabels: string, description: string): string {
  return [
    "Flux 2 Pro Edit is a picture model that works from several reference images, addressed as @image1, @image2 … in the order given.",
    `REFERENCE IMAGES: ${imageLabels}`,
    "Write a single prompt that references every uploaded image by its index and states what each one contributes according to its label. Add cinematography direction: shot type, lighting, camera angle. It reads as natural instruction, not as a list, and has between 60 and 100 words. Output the prompt alone, without explanation or preamble.",
    `SCENE DESCRIPTION: ${description}`,
  ].join("\n\n");
}
