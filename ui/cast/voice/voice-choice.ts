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
  spoken: { line: string; voiceId: string; audioPath: string } | null;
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
export function clearVoices(creation: Creation, choice: VoiceChoice): void {
  creation.player.stop();
  choice.setState(noOptions);
  dropUnusedVoices(creation);
}

/** Designed voices to choose from. The one that the actor has already is selected. */
export function choiceOf(choice: VoiceChoice, previews: VoicePreview[]): Partial<VoiceOptions> {
  const { accepted } = choice.getState();
  const own = previews.findIndex(({ generatedVoiceId }) => generatedVoiceId === accepted?.generatedVoiceId);
  return { mode: "designed", previews, selected: Math.max(0, own) };
}

/** Plays a designed voice, or stops it. Fails when it can't be played. */
export function playPreview(creation: Creation, choice: VoiceChoice, index: number): Promise<void> {
  const preview = choice.getState().previews[index]!;
  choice.setState({ selected: index });
  return creation.player.toggle(previewName(index), preview);
}

export function previewName(index: number): string {
  return `preview ${index}`;
}

export const matchName = "match";
export const lineName = "line";
export const acceptedName = "accepted";

/** Has the chosen voice speak what was typed. */
export async function tryLine(
  creation: Creation,
  choice: VoiceChoice,
  words: VoiceWords,
  generating = "Generating audio…",
): Promise<void> {
  const { player } = creation;
  const { line, status, spoken } = choice.getState();
  if (!line.trim() || status) return;
  const isHeard = player.playing.getState() === lineName;
  player.stop();
  if (isHeard && spoken?.line === line) return;
  choice.setState({ error: null, status: "⏳…" });
  try {
    const voiceId = await voiceForTry(creation, choice, words);
    if (!voiceId) return;
    let audioPath = spoken?.line === line && spoken.voiceId === voiceId ? spoken.audioPath : null;
    if (!audioPath) {
      choice.setState({ status: generating });
      const made = await bridge()!.voiceTextToSpeech({ text: line, voiceId });
      if (!made.success) {
        return choice.setState({ error: made.error || "Audio generation failed. Try again." });
      }
      audioPath = made.audioPath;
      choice.setState({ spoken: { line, voiceId, audioPath } });
    }
    if (creation.isOver) return;
    await player
      .play(lineName, audioPath)
      .catch((error) => console.warn("[voice] The line can't be played:", error));
  } catch {
    choice.setState({ error: "Something went wrong. Check your API key and try again." });
  } finally {
    choice.setState({ status: null });
  }
}

async function voiceForTry(
  creation: Creation,
  choice: VoiceChoice,
  words: VoiceWords,
): Promise<string | undefined> {
  const { mode, previews, selected, matches, match, tried, accepted } = choice.getState();
  if (mode === "library") {
    const voiceId = matches[match]?.voiceId ?? accepted?.voiceId;
    if (!voiceId) choice.setState({ error: "No voice selected. Please play a voice preview first." });
    return voiceId;
  }
  if (tried?.preview === selected) return tried.voiceId;
  const preview = previews[selected];
  if (!preview) return accepted?.voiceId;
  choice.setState({ status: "Saving voice…" });
  const { generatedVoiceId } = preview;
  const saved = await saveDesignedVoice(creation, { ...words, generatedVoiceId });
  if (!saved.success) {
    choice.setState({ error: saved.error || "Failed to save voice. Try again." });
    return undefined;
  }
  // New voices may have been designed meanwhile.
  if (choice.getState().previews === previews) {
    choice.setState({ tried: { ...saved, preview: selected } });
    dropUnusedVoices(creation);
  }
  return saved.voiceId;
}

/** Gives the actor the selected voice; tells whether it did. Otherwise the error says why not. One that the actor has
 *  already isn't saved again. */
export async function acceptVoice(
  creation: Creation,
  choice: VoiceChoice,
  words: VoiceWords,
): Promise<boolean> {
  creation.player.stop();
  const { mode, previews, selected, matches, match, tried, accepted, status } = choice.getState();
  if (status) return false;
  if (mode === "library") {
    const voice = matches[match];
    if (!voice) return false;
    const { voiceId, name, previewUrl } = voice;
    choice.setState({ accepted: { voiceId, name, previewUrl, source: "library" }, tried: null });
    dropUnusedVoices(creation);
    return true;
  }
  const preview = previews[selected];
  if (!preview) return false;
  const { generatedVoiceId } = preview;
  if (accepted?.generatedVoiceId === generatedVoiceId) {
    choice.setState({ accepted: { ...accepted, name: words.name }, error: null });
    return true;
  }
  choice.setState({ status: "Saving voice…", error: null });
  const saved = await saveDesignedVoice(creation, { ...words, generatedVoiceId }).catch(failure);
  const voice = saved.success ? saved : tried?.preview === selected ? tried : null;
  choice.setState({ status: null });
  if (!voice) {
    choice.setState({ error: (!saved.success && saved.error) || "Failed to save voice. Try again." });
    return false;
  }
  const { voiceId, samplePath } = voice;
  choice.setState({
    accepted: { voiceId, samplePath, name: words.name, source: "designed", generatedVoiceId },
    tried: { voiceId, samplePath, preview: selected },
  });
  dropUnusedVoices(creation);
  return true;
}

/** Plays the accepted voice, or stops it. */
export function playAcceptedVoice(creation: Creation, choice: VoiceChoice): void {
  const { samplePath, previewUrl } = choice.getState().accepted ?? {};
  const sound = samplePath ?? previewUrl;
  if (!sound) return void tellUser("No voice selected yet — pick or generate a voice first.");
  void creation.player.toggle(acceptedName, sound).catch(tellCantPlay("the voice"));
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
