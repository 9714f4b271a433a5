import { assumedAgeAndBuild, notSpecified, writtenAgeAndBuild } from "../../../common/cast/appearance.ts";
import { useCastStore } from "../../stores/cast.ts";
import type { Creation } from "../create/creation.ts";
import { viewsOf } from "../create/views.ts";
import { voiceFields } from "../voice/voice-choice.ts";

/** "Add to Roster". Answers the new actor's id. */
export function createBuilderActor({ builder, look, voice }: Creation): string | null {
  const { profile, voiceDescription } = builder.getState();
  if (!profile) return null;
  const { headshotPath } = look.getState();
  const { images } = viewsOf(headshotPath);
  return useCastStore.getState().createActor({
    name: profile.name,
    ...assumedAgeAndBuild,
    ...writtenAgeAndBuild({ age: profile.age, build: profile.buildChip }),
    gender: profile.resolvedGender,
    ethnicity: profile.ethnicity,
    height: profile.heightChip ?? notSpecified,
    hairColor: notSpecified,
    hairStyle: profile.hairChip ?? notSpecified,
    eyeColor: notSpecified,
    skinTone: notSpecified,
    distinguishingFeatures: profile.features.join(", "),
    influences: profile.influences.join(", "),
    description: profile.allChips.join(", "),
    voiceDescription,
    ...voiceFields(voice.getState().accepted),
    consistencyScore: profile.score,
    ...(headshotPath && { headshotPath }),
    // Those that are still on their way find the actor by the headshot.
    ...(images.length > 0 && { generatedImages: images }),
  });
}
