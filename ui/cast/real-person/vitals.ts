/*
 * Picks from the flat actor form the two records that describe a real person.
 */
import type { RealPersonVitals } from "../../../common/cast/real-person.ts";
import type { RealPersonInfluences } from "../../../common/cast.ts";
import type { ActorForm } from "../create/actor-form.ts";

/**
 * Two form fields become one hair text, and empty ones drop out first: "black" and "curls" give
 * "black, curls", "curls" alone gives "curls" without a stray comma.
 */
export function vitalsOf(form: ActorForm): RealPersonVitals {
  const { name, age, gender, height, weight, build, ethnicity, skinTone, distinguishingFeatures } = form;
  return {
    name,
    age,
    gender,
    height,
    weight,
    build,
    ethnicity,
    hair: [form.hairColor, form.hairStyle].filter(Boolean).join(", "),
    eyes: form.eyeColor,
    skinTone,
    distinguishingFeatures,
  };
}

export function influencesOf({ actingInfluences, training, knownFor }: ActorForm): RealPersonInfluences {
  return { actingInfluences, training, knownFor };
}
