import type { BuilderState } from "../builder/builder-state.ts";
import type { Person } from "../real-person/person-state.ts";
import type { AcceptedVoice } from "../voice/voice-choice.ts";
import type { CreationMethod } from "./creation.ts";
import type { KeptCreation } from "./kept-records.ts";
import type { Look } from "./look.ts";
import { newWorkingActorId } from "./paint-face.ts";

/** Unfinished actors as older studios have kept them. */

type Face = Partial<Pick<Look, "headshotPath" | "faces" | "painting" | "paintedFrom">>;

/** Face and voice of a built actor were kept by themselves. */
export interface OlderCreation extends Omit<KeptCreation, "look" | "builder"> {
  look?: Face & { order?: string | null };
  /** Its steps had names like "headshot-result". */
  builder?: BuilderState & Face;
  builderVoice?: AcceptedVoice | null;
}

export function withOneFace({ look, builder, builderVoice, ...way }: OlderCreation): KeptCreation {
  const order = look?.order;
  const {
    headshotPath = null,
    painting = order ? { order, prompt: "" } : null,
    ...face
  } = (way.method === "ai-generate" ? builder : look) ?? {};
  const faces = face.faces ?? (headshotPath ? [headshotPath] : []);
  const present = { ...way, look: { headshotPath, painting, faces, paintedFrom: face.paintedFrom ?? null } };
  if (way.method !== "ai-generate" || !builder) return present;
  const step = builder.step.split("-")[0] as BuilderState["step"];
  const openVoices = step === "voice" ? builder.voiceDescription : null;
  return { ...present, builder: { ...builder, step }, voice: builderVoice, openVoices };
}

/** Before that, the four ways shared one unfinished actor. */
export interface SharedCreation {
  method: CreationMethod | null;
  workingActorId: string;
  typed: KeptCreation["typed"];
  look: OlderCreation["look"];
  builder: BuilderState & Face;
  person: Person;
  voice: AcceptedVoice | null;
  builderVoice: AcceptedVoice | null;
  voiceOrders: Record<string, string[] | undefined>;
  openVoices: string | null;
  savedVoiceIds: string[];
}

/** Each way takes over what was made in it. The voice of the form goes to whoever is further. */
export function separated(place: string, shared: SharedCreation): OlderCreation[] {
  const { method, typed, look, builder, person, voice, builderVoice, openVoices, workingActorId } = shared;
  const { [builder.voiceDescription]: ofBuilder, ...ofForm } = shared.voiceOrders;
  const [ofBuilt, others] = [true, false].map((isBuilt) =>
    shared.savedVoiceIds.filter((voiceId) => (voiceId === builderVoice?.voiceId) === isBuilt),
  );
  const formVoice = { voice, voiceOrders: ofForm, openVoices, savedVoiceIds: others };
  const isPerson = method === "real-person" || (method !== "describe" && person.actor !== null);
  const way = (own: CreationMethod) => ({ place, method: own, isOpen: own === method, builderVoice: null });
  const voiceOrders = { [builder.voiceDescription]: ofBuilder };
  const built = { builder, builderVoice, voiceOrders, savedVoiceIds: ofBuilt };
  return [
    { ...way("describe"), workingActorId, typed, look, ...(!isPerson && formVoice) },
    { ...way("real-person"), workingActorId: newWorkingActorId(), typed, person, ...(isPerson && formVoice) },
    { ...way("ai-generate"), workingActorId: newWorkingActorId(), typed: {}, ...built },
  ];
}
