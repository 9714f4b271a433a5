import { type PortraitKind, portraitKinds } from "../../common/cast/real-person.ts";

export const portraitNames: Record<PortraitKind, string> = {
  portrait: "Portrait",
  threeQuarter: "3/4 Shot",
  fullBody: "Full Body",
  closeUp: "Close-up",
  alternativeLook: "Alt Look",
};

/** What a picture of an actor shows: "three_quarter" reads "Three Quarter", an added photo "Photo". */
export function viewName(type: string): string {
  const portrait = portraitKinds.find((kind) => kind === type);
  if (portrait) return portraitNames[portrait];
  return type
    .replace(/_\d+$/, "")
    .replaceAll("_", " ")
    .replace(/(^| )\p{Ll}/gu, (letter) => letter.toUpperCase());
}
