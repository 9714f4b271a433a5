import { type BuilderState, createBuilder } from "../builder/builder-state.ts";
import { createPerson } from "../real-person/person-state.ts";
import type { AcceptedVoice } from "../voice/voice-choice.ts";
import { type CreationMethod, newWorkingActorId } from "./creation.ts";
import type { KeptCreation } from "./kept-creations.ts";
import { createLook, type Look } from "./look.ts";

/** Unfinished actors as older studios have kept them. */

/** Face and voice of a built actor were kept by themselves. */
export interface OlderCreation extends Omit<KeptCreation, "look" | "builder"> {
  look: Face & { order: string | null };
  /** Its steps had names like "headshot-result". */
  builder: BuilderState & Face & Partial<Pick<Look, "painting" | "paintedFrom">>;
  builderVoice: AcceptedVoice | null;
}

type Face = Pick<Look, "headshotPath"> & Partial<Pick<Look, "faces">>;

export function withOneFace({ builderVoice, ...way }: OlderCreation): KeptCreation {
  const { look, builder, voice, method } = way;
  const isBuilt = method === "ai-generate";
  const { headshotPath, faces = headshotPath ? [headshotPath] : [] } = isBuilt ? builder : look;
  const { painting = null, paintedFrom = null } = isBuilt
    ? builder
    : { painting: look.order ? { order: look.order, prompt: "" } : null };
  const face = { ...createLook().getState(), headshotPath, faces, painting, paintedFrom };
  const step = builder.step.split("-")[0] as BuilderState["step"];
  const openVoices = isBuilt && step === "voice" ? builder.voiceDescription : way.openVoices;
  const parts = { look: face, builder: { ...builder, step }, voice: isBuilt ? builderVoice : voice };
  return { ...way, ...parts, openVoices };
}

/** Before that, the four ways shared one unfinished actor. */
export type SharedCreation = Omit<OlderCreation, "place" | "method" | "isOpen" | "begunWith"> & {
  method: CreationMethod | null;
};

/** Each way takes over what was made in it. The voice of the form goes to whoever is further. */
export function separated(place: string, shared: SharedCreation): OlderCreation[] {
  const { method, builder, person, builderVoice } = shared;
  const isBuilt = (voiceId: string) => voiceId === builderVoice?.voiceId;
  const { [builder.voiceDescription]: ofBuilder, ...ofForm } = shared.voiceOrders;
  const formVoice = {
    voice: shared.voice,
    voiceOrders: ofForm,
    openVoices: shared.openVoices,
    savedVoiceIds: shared.savedVoiceIds.filter((voiceId) => !isBuilt(voiceId)),
  };
  const isPerson = method === "real-person" || (method !== "describe" && person.actor !== null);
  const way = (own: CreationMethod, parts: Partial<OlderCreation>): OlderCreation => ({
    place,
    method: own,
    isOpen: own === method,
    workingActorId: own === "describe" ? shared.workingActorId : newWorkingActorId(),
    typed: shared.typed,
    begunWith: {},
    look: { headshotPath: null, order: null },
    builder: { ...createBuilder().getState(), headshotPath: null },
    person: createPerson().getState(),
    voice: null,
    builderVoice: null,
    voiceOrders: {},
    openVoices: null,
    savedVoiceIds: [],
    ...parts,
  });
  return [
    way("describe", { look: shared.look, ...(!isPerson && formVoice) }),
    way("real-person", { person, ...(isPerson && formVoice) }),
    way("ai-generate", {
      typed: {},
      builder,
      builderVoice,
      voiceOrders: { [builder.voiceDescription]: ofBuilder },
      savedVoiceIds: shared.savedVoiceIds.filter(isBuilt),
    }),
  ];
}
