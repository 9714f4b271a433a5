import { type Appearance, knownOf } from "../../../common/cast/appearance.ts";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import type { Creation } from "./creation.ts";

/** What can be written about an actor, whichever way they are made. The field "Hair" shows colour and style; what is
 *  typed there is all colour. */
export interface ActorForm extends Required<Appearance> {
  name: string;
  /** NaN while the field is empty. */
  age: number;
  description: string;
  influences: string;
  voiceDescription: string;
  hollywoodDescription: string;
  actingInfluences: string;
  training: string;
  knownFor: string;
}

/** The form of somebody who is in the library already, or an empty one. */
export function formOf(record?: Actor): ActorForm {
  const actor = record && knownOf(record);
  const { influences } = actor ?? {};
  return {
    name: actor?.name ?? "",
    age: actor?.age ?? Number.NaN,
    gender: actor?.gender ?? "",
    ethnicity: actor?.ethnicity ?? "",
    build: actor?.build ?? "",
    height: actor?.height ?? "",
    weight: actor?.weight ?? "",
    hairColor: actor?.hairColor ?? "",
    hairStyle: actor?.hairStyle ?? "",
    eyeColor: actor?.eyeColor ?? "",
    skinTone: actor?.skinTone ?? "",
    distinguishingFeatures: actor?.distinguishingFeatures ?? "",
    description: actor?.description ?? "",
    influences:
      typeof influences === "object"
        ? [influences.actingInfluences, influences.training, influences.knownFor].filter(Boolean).join("\n")
        : (influences ?? ""),
    voiceDescription: actor?.voiceDescription ?? "",
    hollywoodDescription: actor?.hollywoodDescription ?? "",
    actingInfluences: "",
    training: "",
    knownFor: "",
  };
}

/** The actor who is being changed, as they are now; nobody when they were deleted meanwhile. */
export function editedActor({ editActorId }: Creation): Actor | undefined {
  return useCastStore.getState().actors.find(({ id }) => id === editActorId);
}

export function formNow(creation: Creation): ActorForm {
  return { ...formOf(editedActor(creation)), ...creation.typed.getState() };
}

export function setFormField<Field extends keyof ActorForm>(
  creation: Creation,
  field: Field,
  value: ActorForm[Field],
): void {
  creation.typed.setState({ [field]: value });
}
