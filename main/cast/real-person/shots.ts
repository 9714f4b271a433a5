import type { PortraitKind } from "../../../common/cast/real-person.ts";

const backdrop =
  "Plain neutral grey studio background only: no environments, no locations, no props, no furniture. A clean photography-studio backdrop.";

/** The pictures that a real person can have taken. */
export const shots: Record<PortraitKind, { label: string; wanted: string }> = {
  portrait: {
    label: "Portrait headshot",
    wanted: `Professional casting-portfolio headshot: head and shoulders, slight 3/4 angle, natural soft-box lighting, sharp focus, photorealistic film-actor portrait. ${backdrop}`,
  },
  threeQuarter: {
    label: "3/4 shot",
    wanted: `Three-quarter portrait with chest and head visible, slight angle, cinematic side-lighting, portrait orientation. ${backdrop}`,
  },
  fullBody: {
    label: "Full body shot",
    wanted: `Full-body portrait, standing, head to toe, natural confident posture, portrait orientation. ${backdrop}`,
  },
  closeUp: {
    label: "Dramatic close-up",
    wanted: `Dramatic close-up of the face only, high-contrast cinematic lighting, intense, film-still quality, portrait orientation. ${backdrop}`,
  },
  alternativeLook: {
    label: "Alternative look",
    wanted: `The same person with a different energy: alternative wardrobe and styling, different mood and lighting, portrait orientation. ${backdrop}`,
  },
};

/** What a picture of a real person is asked for with; their photos go along. `body` says how they are built. */
export function shotPrompt(kind: PortraitKind, hollywoodDescription: string, body: string): string {
  const identity = [
    "The face must match the reference photos exactly: do not change facial features, hair colour or skin tone. The age must match the photos exactly: add no wrinkles or age lines, never make the person older.",
    body &&
      `${body}. Match the body weight and build of the photos exactly, never heavier: lean and accurate to the source.`,
  ];
  return [
    identity.filter(Boolean).join(" "),
    hollywoodDescription,
    shots[kind].wanted,
    "This is a professional actor headshot shoot. Show the subject at their natural best, not idealised, not aged, not heavier. Accurate to the reference photos. Photorealistic, natural skin texture, high-quality portrait photography.",
  ].join("\n\n");
}
