import { failure } from "../../../common/result.ts";
import type { VoiceSearchFilters } from "../../../common/voices.ts";
import type { Creation } from "../create/creation.ts";
import { newWorkingActorId } from "../create/paint-face.ts";
import { askForViews } from "../create/views.ts";
import { findVoices, genderInLibrary, searchVoices } from "../voice/find-voices.ts";
import { acceptVoice, choiceOf, clearVoices } from "../voice/voice-choice.ts";
import { designedFrom, orderVoices } from "../voice/voice-orders.ts";
import { builderVoiceDescription, oneOf, physicalTraits } from "./profile.ts";
import { libraryAccentPool, redesignAdjectives } from "./voice-phrases.ts";

/** "Accept Look →": the face gets its further views, and voices are designed for it, or found where none can be. Those
 *  that were designed from the same words are paid for, and shown again. */
export async function acceptLookAndDesignVoice(creation: Creation): Promise<void> {
  const { builder, voice, workingActorId } = creation;
  const { profile } = builder.getState();
  const { headshotPath } = creation.look.getState();
  if (!profile) return;
  if (headshotPath) {
    void askForViews({ headshotPath, workingActorId, actorDescription: physicalTraits(profile) });
    // The next face that is accepted here would overwrite this one's copy.
    creation.workingActorId = newWorkingActorId();
  }
  const voiceDescription = builderVoiceDescription(profile);
  const { mode, madeFrom, soughtFor } = voice.getState();
  builder.setState({ voiceDescription, wasVoiceRefused: false, step: "voice" });
  if ((mode === "designed" && madeFrom === voiceDescription) || soughtFor === voiceDescription) return;
  clearVoices(creation);
  voice.setState({ soughtFor: voiceDescription });

  const { previews, refusal = "" } = await designedFrom(creation, voiceDescription);
  const matches = previews.length > 0 ? [] : await findVoices(voiceDescription, profile.resolvedGender);
  // Another description counts by now. These voices wait for the case that theirs comes back.
  if (voice.getState().soughtFor !== voiceDescription) return;
  voice.setState({
    soughtFor: null,
    madeFrom: voiceDescription,
    ...(previews.length > 0
      ? choiceOf(creation, previews)
      : { mode: "library", matches, error: matches.length > 0 ? null : refusal }),
  });
  builder.setState({ step: "voice" });
}

/** "Redesign All 3". The description that the actor keeps stays as it is. */
export async function redesignVoices(creation: Creation): Promise<void> {
  const { builder, voice, player } = creation;
  const { isFindingVoices, voiceDescription } = builder.getState();
  if (isFindingVoices) return;
  player.stop();
  builder.setState({ isFindingVoices: true });
  voice.setState({ error: null });
  const description = `${voiceDescription}, ${oneOf(redesignAdjectives)}`;
  const answer = await orderVoices(creation, voiceDescription, description).catch(failure);
  const isCurrent = voice.getState().madeFrom === voiceDescription;
  if (!answer.success) voice.setState({ error: answer.error || "Voice redesign failed. Try again." });
  else if (answer.previews.length > 0 && isCurrent) {
    clearVoices(creation);
    voice.setState({ previews: answer.previews, madeFrom: voiceDescription });
  }
  builder.setState({ isFindingVoices: false });
}

/** "Try Another" in the library. Behind the last voice more are fetched; without any it begins again. */
export async function showAnotherVoice(creation: Creation): Promise<void> {
  const { builder, voice, player } = creation;
  const { profile, isFindingVoices } = builder.getState();
  const { matches, match } = voice.getState();
  if (isFindingVoices) return;
  player.stop();
  voice.setState({ error: null });
  if (match < matches.length - 1) return voice.setState({ match: match + 1 });
  if (!profile) return;

  builder.setState({ isFindingVoices: true });
  const known = new Set(matches.map(({ voiceId }) => voiceId));
  const wanted = { gender: genderInLibrary(profile.resolvedGender), category: "high_quality" };
  const fresh = async (filters: VoiceSearchFilters) =>
    (await searchVoices({ ...wanted, ...filters })).filter(({ voiceId }) => !known.has(voiceId));
  let found = await fresh({ accent: oneOf(libraryAccentPool), page_size: 20 });
  if (found.length === 0) found = await fresh({ page_size: 30 });
  if (voice.getState().matches === matches) {
    voice.setState({
      matches: [...matches, ...found],
      match: found.length > 0 ? matches.length : 0,
    });
  }
  builder.setState({ isFindingVoices: false });
}

/** "Accept →". Nobody is held up by a voice: where there is none, or the service refuses it twice, the actor goes on
 *  without. */
export async function acceptBuilderVoice(creation: Creation): Promise<void> {
  const { builder, voice } = creation;
  const { profile, voiceDescription, wasVoiceRefused } = builder.getState();
  const { mode, previews, matches, status } = voice.getState();
  if (status) return;
  const words = { name: profile?.name ?? "", description: voiceDescription };
  const hasVoices = (mode === "designed" ? previews : matches).length > 0;
  const isSettled = !hasVoices || (await acceptVoice(creation, words));
  builder.setState(isSettled || wasVoiceRefused ? { step: "preview" } : { wasVoiceRefused: true });
}
