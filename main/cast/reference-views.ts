import type { ReferenceView } from "../../common/cast.ts";

const sameFace = "Keep the same facial features, skin tone and hair.";

/** What each further view of a face is asked for with; the headshot goes along. */
export const referencePackPrompts: Record<ReferenceView, string> = {
  three_quarter: view(
    `A three-quarter (¾) angle portrait, the head turned about 45 degrees to the right. ${sameFace}`,
  ),
  profile: view(
    `A side-profile portrait, the face turned 90 degrees so that forehead, nose, lips and chin are clearly visible. ${sameFace}`,
  ),
  full_body: view(
    "A full-body standing photo, arms relaxed at the sides, head to toe visible, in simple neutral clothing. Keep the same face and features.",
  ),
  back_view: view("Head and shoulders seen from behind. Keep the same hair style and colour."),
  expression: view(
    "A close-up portrait with a warm, genuine smile. Keep the same facial features and skin tone.",
  ),
};

function view(wanted: string): string {
  return `Use this exact person as reference. ${wanted} Professional casting-photo lighting against a neutral gray backdrop.`;
}
