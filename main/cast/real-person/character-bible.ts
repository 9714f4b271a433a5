import type { RealPersonRequest } from "../../../common/cast/real-person.ts";
import { askText } from "../../services/gemini/ask.ts";
import type { Studio } from "../../studio.ts";

/** A photographic description of the person for whoever takes their portraits. Without an answer their own words
 *  stand for it. */
export async function writeCharacterBible(studio: Studio, person: RealPersonRequest): Promise<string> {
  const { vitals, influences = {}, hollywoodDescription } = person;
  const age = vitals.age ? `${vitals.age}yo` : "age unknown";
  const who = [vitals.name, age, vitals.gender || "unspecified gender"].filter(Boolean).join(", ");
  const body = lines({
    Height: vitals.height,
    Weight: vitals.weight,
    Build: vitals.build,
    Ethnicity: vitals.ethnicity,
    Hair: vitals.hair,
    Eyes: vitals.eyes,
    "Skin tone": vitals.skinTone,
    "Distinguishing features": vitals.distinguishingFeatures,
  });
  const work = lines({
    "Acting influences": influences.actingInfluences,
    Training: influences.training,
    "Known for": influences.knownFor,
  });
  const prompt = `You are a casting director writing a character-bible entry for a film actor.

VITALS:
${[who, ...body].join("\n")}

TRAINING & INFLUENCES:
${work.join("\n") || "Not provided"}

THEIR HOLLYWOOD DESCRIPTION:
${hollywoodDescription}

Write one rich, photographic character description that a portrait photographer would use as a brief: three or four sentences, specific about physical appearance, capturing energy and presence, written as if describing a real film actor. Invent no fact that was not given, and honour any exaggeration the person chose. Return the description alone, without preamble.`;
  return (await askText(studio, { prompt })) || hollywoodDescription;
}

function lines(facts: Record<string, string | undefined>): string[] {
  return Object.entries(facts).flatMap(([name, fact]) => (fact ? [`${name}: ${fact}`] : []));
}
