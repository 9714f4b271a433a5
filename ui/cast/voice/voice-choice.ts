import { createStore, type StoreApi } from "zustand/vanilla";
import { failure, messageOf } from "../../../common/result.ts";
import type { VoicePreview, VoiceSearchHit } from "../../../common/voices.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import type { Actor } from "../../stores/cast.ts";
import type { Creation } from "../create/creation.ts";
import { dropUnusedVoices, saveDesignedVoice } from "./account-places.ts";

/** Several voices to hear, to have speak any line, and to take one of. */
export type VoiceChoice = StoreApi<VoiceOptions>;

export interface VoiceOptions {
  /** They lie over the form of the actor. */
  isOpen: boolean;
  /** Designed for this actor, or found in the service's library. */
  mode: "designed" | "library";
  previews: VoicePreview[];
  /** What the present voices were made from. */
  madeFrom: string | null;
  /** The words for which voices are on their way. */
  soughtFor: string | null;
  selected: number;
  matches: VoiceSearchHit[];
  match: number;
  /** A designed voice speaks lines only after it was saved. It serves as long as its preview is selected. */
  tried: { voiceId: string; samplePath?: string; preview: number } | null;
  line: string;
  /** What was spoken last. Hearing it again costs nothing. */
  spoken: { line: string; speaker: unknown; audioPath: string } | null;
  /** What goes on right now, in words for the button. */
  status: string | null;
  error: string | null;
  /** Only this one is the actor's. */
  accepted: AcceptedVoice | null;
}

export interface AcceptedVoice {
  voiceId: string;
  name: string;
  source: "designed" | "library";
  /** The preview that it was. */
  generatedVoiceId?: string;
  /** Of a designed voice. */
  samplePath?: string;
  /** Of a voice from the library. */
  previewUrl?: string;
}

/** What the voice service is told about a voice that it keeps. */
export interface VoiceWords {
  name: string;
  description: string;
}

const noOptions = {
  previews: [],
  madeFrom: null,
  selected: 0,
  matches: [],
  match: 0,
  tried: null,
  spoken: null,
  status: null,
  error: null,
} satisfies Partial<VoiceOptions>;

const savingVoice = "Saving voice…";

/** What is paid for and would find nobody, were the actor saved now. */
export function voiceOnItsWay({ soughtFor, status }: VoiceOptions): string | undefined {
  if (soughtFor !== null) return "The voices are still being designed";
  return status === savingVoice ? "The voice is still being saved" : undefined;
}

export function createVoiceChoice(): VoiceChoice {
  return createStore<VoiceOptions>(() => ({
    ...noOptions,
    isOpen: false,
    mode: "designed",
    soughtFor: null,
    line: "",
    accepted: null,
  }));
}

/** Makes room for new voices. The accepted one stays until another one is. */
export function clearVoices(creation: Creation): void {
  creation.player.stop();
  creation.voice.setState(noOptions);
  dropUnusedVoices(creation);
}

/** Designed voices to choose from. The one that the actor has already is selected. */
export function choiceOf({ voice }: Creation, previews: VoicePreview[]): Partial<VoiceOptions> {
  const { accepted } = voice.getState();
  const own = previews.findIndex(({ generatedVoiceId }) => generatedVoiceId === accepted?.generatedVoiceId);
  return { mode: "designed", previews, selected: Math.max(0, own) };
}

/** Plays a designed voice, or stops it. Fails when it can't be played. */
export function playPreview({ player, voice }: Creation, index: number): Promise<void> {
  const preview = voice.getState().previews[index]!;
  voice.setState({ selected: index });
  return player.toggle(previewName(index), preview);
}

export function previewName(index: number): string {
  return `preview ${index}`;
}

export const matchName = "match";
export const lineName = "line";
export const acceptedName = "accepted";

/** Has the chosen voice speak what was typed. */
export function tryLine(creation: Creation, words: VoiceWords, generating?: string): Promise<void> {
  const { mode, previews, selected, matches, match, accepted } = creation.voice.getState();
  const chosen = mode === "library" ? matches[match]?.voiceId : previews[selected]?.generatedVoiceId;
  return speakLine(creation, chosen ?? accepted, () => voiceForTry(creation, words), generating);
}

/** Speaks what was typed, or stops. `speaker` tells one from the other: to hear the same again costs nothing. */
export async function speakLine(
  creation: Creation,
  speaker: unknown,
  findVoice: () => Promise<string | undefined>,
  generating = "Generating audio…",
): Promise<void> {
  const { player, voice } = creation;
  const { line, status, spoken } = voice.getState();
  if (!line.trim() || status) return;
  const isHeard = player.playing.getState() === lineName;
  const isSpoken = spoken?.line === line && spoken.speaker === speaker;
  player.stop();
  if (isHeard && isSpoken) return;
  voice.setState({ error: null, status: "⏳…" });
  try {
    let audioPath = isSpoken ? spoken.audioPath : null;
    if (!audioPath) {
      const voiceId = await findVoice();
      if (!voiceId) return;
      voice.setState({ status: generating });
      const made = await bridge()!.voiceTextToSpeech({ text: line, voiceId });
      if (!made.success) {
        return voice.setState({ error: made.error || "Audio generation failed. Try again." });
      }
      audioPath = made.audioPath;
      voice.setState({ spoken: { line, speaker, audioPath } });
    }
    if (creation.isOver) return;
    await player
      .play(lineName, audioPath)
      .catch((error) => console.warn("[voice] The line can't be played:", error));
  } catch (error) {
    console.warn("[voice] The line can't be spoken:", error);
    voice.setState({ error: "Something went wrong. Check your API key and try again." });
  } finally {
    voice.setState({ status: null });
    dropUnusedVoices(creation);
  }
}

async function voiceForTry(creation: Creation, words: VoiceWords): Promise<string | undefined> {
  const { mode, previews, selected, matches, match, tried, accepted } = creation.voice.getState();
  if (mode === "library") {
    const voiceId = matches[match]?.voiceId ?? accepted?.voiceId;
    if (!voiceId) creation.voice.setState({ error: "No voice selected. Please play a voice preview first." });
    return voiceId;
  }
  if (tried?.preview === selected) return tried.voiceId;
  const preview = previews[selected];
  if (!preview) return accepted?.voiceId;
  creation.voice.setState({ status: savingVoice });
  const { generatedVoiceId } = preview;
  const saved = await saveDesignedVoice(creation, { ...words, generatedVoiceId });
  if (!saved.success) {
    creation.voice.setState({ error: saved.error || "Failed to save voice. Try again." });
    return undefined;
  }
  // New voices may have been designed meanwhile.
  if (creation.voice.getState().previews === previews) {
    creation.voice.setState({ tried: { ...saved, preview: selected } });
    dropUnusedVoices(creation);
  }
  return saved.voiceId;
}

/** Gives the actor the selected voice; tells whether it did. Otherwise the error says why not. One that the actor has
 *  already isn't saved again. */
export async function acceptVoice(creation: Creation, words: VoiceWords): Promise<boolean> {
  creation.player.stop();
  const { mode, previews, selected, matches, match, tried, accepted, status } = creation.voice.getState();
  if (status) return false;
  if (mode === "library") {
    const voice = matches[match];
    if (!voice) return false;
    const { voiceId, name, previewUrl } = voice;
    creation.voice.setState({ accepted: { voiceId, name, previewUrl, source: "library" }, tried: null });
    dropUnusedVoices(creation);
    return true;
  }
  const preview = previews[selected];
  if (!preview) return false;
  const { generatedVoiceId } = preview;
  if (accepted?.generatedVoiceId === generatedVoiceId) {
    creation.voice.setState({ accepted: { ...accepted, name: words.name }, error: null });
    return true;
  }
  creation.voice.setState({ status: savingVoice, error: null });
  const saved = await saveDesignedVoice(creation, { ...words, generatedVoiceId }).catch(failure);
  const voice = saved.success ? saved : tried?.preview === selected ? tried : null;
  creation.voice.setState({ status: null });
  if (!voice) {
    creation.voice.setState({ error: (!saved.success && saved.error) || "Failed to save voice. Try again." });
    return false;
  }
  const { voiceId, samplePath } = voice;
  creation.voice.setState({
    accepted: { voiceId, samplePath, name: words.name, source: "designed", generatedVoiceId },
    tried: { voiceId, samplePath, preview: selected },
  });
  dropUnusedVoices(creation);
  return true;
}

/** Plays the accepted voice, or stops it. */
export function playAcceptedVoice({ player, voice }: Creation): void {
  const { samplePath, previewUrl } = voice.getState().accepted ?? {};
  const sound = samplePath ?? previewUrl;
  if (!sound) return void tellUser("No voice selected yet — pick or generate a voice first.");
  void player.toggle(acceptedName, sound).catch(tellCantPlay("the voice"));
}

/** "the voice", "the voice preview" */
export function tellCantPlay(what: string) {
  return (error: unknown) =>
    void tellUser(`Couldn't play ${what}: ${messageOf(error)}. Try clicking play again.`);
}

/** What the actor's record says of the accepted voice. Without one it says nothing. */
export function voiceFields(
  accepted: AcceptedVoice | null,
): Pick<Actor, "voiceId" | "voiceName" | "voiceSource" | "voiceSamplePath"> {
  if (!accepted) return {};
  const { voiceId, name, source, samplePath } = accepted;
  return { voiceId, voiceName: name, voiceSource: source, voiceSamplePath: samplePath };
}
