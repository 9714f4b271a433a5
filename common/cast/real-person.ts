import type { ActorRecord, RealPersonInfluences, ReferenceImage } from "../cast.ts";

/** A real person, mostly the user, as an actor: what the main process is told and what it tells back. */

/** The pictures that can be taken of them, in the order in which they are always listed. */
export const portraitKinds = ["portrait", "threeQuarter", "fullBody", "closeUp", "alternativeLook"] as const;
export type PortraitKind = (typeof portraitKinds)[number];

/** Where those lie that were taken. */
export type Portraits = Partial<Record<PortraitKind, string>>;

/** Which of them to take. */
export type RenderOptions = Partial<Record<PortraitKind, boolean>>;

export interface RealPersonVitals {
  name?: string;
  age?: number;
  gender?: string;
  height?: string;
  weight?: string;
  build?: string;
  ethnicity?: string;
  /** Colour and style. */
  hair?: string;
  eyes?: string;
  skinTone?: string;
  distinguishingFeatures?: string;
}

/** Whose photos a new look is painted after. A copy of the actor has none, and is known by the headshot. */
export type SittingPerson = Pick<ActorRecord, "id" | "headshotPath">;

export interface ReferencePhoto {
  /** Base64, without the prefix of a data address. */
  data: string;
  mimeType: string;
}

export interface RealPersonRequest {
  vitals: RealPersonVitals;
  influences?: RealPersonInfluences;
  /** How they see themselves in a casting breakdown. */
  hollywoodDescription: string;
  referencePhotosBase64: ReferencePhoto[];
  renderOptions: RenderOptions;
  userId?: string;
  userEmail?: string;
}

export interface NewPortraitsRequest {
  actorId: string;
  hollywoodDescription: string;
  /** The character bible, as the user left it. */
  synthesizedDescription: string;
  physicalDescription?: string;
  renderOptions: RenderOptions;
  /** Other photos in place of those that the actor has. */
  referencePhotosBase64?: ReferencePhoto[];
}

export interface ActorCreationProgressEvent {
  phase: "synthesizing" | "generating" | "saving" | "complete" | "error";
  message: string;
  /** Why a picture failed. */
  error?: string;
  /** How many pictures are finished, the failed ones too. */
  current?: number;
  total?: number;
  actor?: ActorRecord;
}

/** The first of the new pictures becomes the actor's face. Another look is none. */
export function headshotAmong(portraits: Portraits): string | undefined {
  return portraits.portrait ?? portraits.threeQuarter ?? portraits.fullBody ?? portraits.closeUp;
}

/** An actor's pictures with the new portraits in the place of the old ones, in the order of their kinds. */
export function withPortraits(pictures: ReferenceImage[] = [], portraits: Portraits): ReferenceImage[] {
  const isPortrait = ({ type }: ReferenceImage) => portraitKinds.some((kind) => kind === type);
  return [
    ...portraitKinds.flatMap((kind) => {
      const made = portraits[kind];
      return made ? [{ type: kind, path: made }] : pictures.filter(({ type }) => type === kind);
    }),
    ...pictures.filter((picture) => !isPortrait(picture)),
  ];
}
