import fs from "node:fs";
import path from "node:path";
import type { Contracts } from "../../bridge/contracts.ts";
import { uniqueTime } from "../../common/identifiers.ts";
import { pathSegment } from "../../common/path-segments.ts";
import type { Result } from "../../common/result.ts";
import { answering, dismissed, handlers, noWindow } from "../handlers.ts";
import { isOnDisk, keepWhole } from "../media/media-files.ts";
import { matchVoiceFromChips, pickRandomVoice } from "../services/voice/choose-voice.ts";
import { extractVoiceSearchParams } from "../services/voice/search-filters.ts";
import { generateMusic, generateSoundEffect, textToSpeechFile } from "../services/voice/sounds.ts";
import {
  cloneVoiceForTake,
  cloneVoiceFromFile,
  cloneVoiceFromWavBuffer,
  deleteVoice,
  designVoicePreviews,
  listAccountVoices,
  saveDesignedVoice,
  saveVoiceReferenceSample,
  searchSharedVoices,
  testVoiceConnection,
} from "../services/voice/voices.ts";
import { entriesOf, freeName } from "../storage/folder-entries.ts";
import { projectMediaFolder } from "../storage/media-folder.ts";
import type { Studio } from "../studio.ts";
import { actorFolder, actorVoiceFolder } from "./actor-folders.ts";

/** Voices found, designed, cloned and heard. What the voice service says is wrong reaches the user unchanged. */
export function voiceHandlers(studio: Studio) {
  const now = () => uniqueTime(studio.clock.now());
  const folderOf = (actorId?: string) => actorVoiceFolder(studio.folders, actorId || `new_${now()}`);
  const soundIn = (kind: "sfx" | "music") =>
    path.join(projectMediaFolder(studio, kind === "sfx" ? "SFX" : "Music"), `${kind}_${now()}.mp3`);
  const answer = <Fields extends object>(work: () => Promise<Fields>) =>
    answering(null, async () => ({ success: true as const, ...(await work()) }));

  return handlers({
    "voice:test-connection": () => testVoiceConnection(studio),
    "voice:list": () => answer(async () => ({ voices: await listAccountVoices(studio) })),
    "voice:search-library": (filters) =>
      answer(async () => ({ voices: await searchSharedVoices(studio, filters) })),
    "voice:extract-params": (description) => extractVoiceSearchParams(description),

    "voice:design-from-text": ({ description }) =>
      answer(async () => ({ previews: await designVoicePreviews(studio, description) })),
    "voice:save-designed": ({ name, description, generatedVoiceId, actorId }) =>
      answer(() => saveDesignedVoice(studio, name, description, generatedVoiceId, folderOf(actorId))),
    "voice:match-from-chips": ({ actorState, actorId }) =>
      answer(() => matchVoiceFromChips(studio, actorState, folderOf(actorId))),
    "voice:random": ({ gender, age, actorId }) =>
      answer(() => pickRandomVoice(studio, gender, age, folderOf(actorId))),
    "voice:generate-reference": ({ voiceId, actorId }) =>
      answer(async () => ({
        samplePath: await saveVoiceReferenceSample(studio, voiceId, folderOf(actorId)),
      })),

    "voice:clone-from-recording": (recording) => cloneFromRecording(studio, recording, folderOf),
    "voice:clone-from-file": ({ name, description, filePath, actorId }) =>
      answer(() => cloneVoiceFromFile(studio, name, description, filePath, folderOf(actorId))),
    "voice:clone-for-render": ({ name, description, samplePath }) =>
      answer(async () => ({ voiceId: await cloneVoiceForTake(studio, name, description, samplePath) })),
    async "voice:delete"({ voiceId }) {
      await deleteVoice(studio, voiceId);
      return { success: true };
    },

    "voice:pick-audio-file": () => answering(null, () => pickAudioFile(studio)),
    "voice:text-to-speech": ({ text, voiceId, actorId, filename }) =>
      answer(async () => {
        const file = path.join(folderOf(actorId), pathSegment(filename || "tts_output.mp3"));
        return { audioPath: await textToSpeechFile(studio, text, voiceId, file) };
      }),
    "voice:play-reference": ({ samplePath }) =>
      answering(null, async () => {
        if (!isOnDisk(samplePath)) return { success: false, error: "Audio file not found." };
        const sound = await fs.promises.readFile(samplePath);
        return { success: true, audioBase64: sound.toString("base64"), mediaType: "audio/mpeg" };
      }),

    "voice:generate-sfx": ({ text, duration, outputPath }) =>
      answer(async () => ({
        audioPath: await generateSoundEffect(studio, text, duration, outputPath || soundIn("sfx")),
      })),
    "voice:generate-music": ({ prompt, duration, outputPath }) =>
      answer(async () => ({
        audioPath: await generateMusic(studio, prompt, duration, outputPath || soundIn("music")),
      })),
  });
}

type Recording = Contracts["voice:clone-from-recording"]["takes"];

/** The recording of an actor is kept first, so that it is there whatever becomes of the clone. */
async function cloneFromRecording(
  studio: Studio,
  { name, description, audioBuffer, actorId, saveOnly }: Recording,
  folderOf: (actorId?: string) => string,
): Promise<Contracts["voice:clone-from-recording"]["gives"]> {
  let savedSamplePath: string | null = null;
  const cloned = await answering(null, async () => {
    if (actorId && audioBuffer) savedSamplePath = await keepRecording(studio, actorId, audioBuffer);
    if (saveOnly) return { success: true as const };
    const voice = await cloneVoiceFromWavBuffer(studio, name, description, audioBuffer, folderOf(actorId));
    return { success: true as const, ...voice };
  });
  return { ...cloned, savedSamplePath };
}

/** Named as a WAV, whatever the recorder made. Earlier recordings stay, and one that is sent again has its file. */
async function keepRecording(studio: Studio, actorId: string, recording: Uint8Array): Promise<string> {
  const folder = actorFolder(studio.folders, actorId);
  const earlier = entriesOf(folder)
    .filter(({ name }) => name.startsWith("voice-sample"))
    .map(({ name }) => path.join(folder, name))
    .find((file) => isOnDisk(file) && fs.readFileSync(file).equals(recording));
  if (earlier) return earlier;
  const file = path.join(folder, freeName(folder, "voice-sample.wav"));
  await keepWhole(file, recording);
  console.log("[voice] Saved voice sample to", file);
  return file;
}

async function pickAudioFile({ desktop }: Studio): Promise<Result<{ filePath: string; fileSize: number }>> {
  if (!desktop.windows().length) return noWindow;
  const { canceled, filePaths } = await desktop.showOpenDialog({
    title: "Select Voice Recording",
    properties: ["openFile"],
    filters: [{ name: "Audio Files", extensions: ["wav", "mp3", "m4a", "ogg"] }],
  });
  const [filePath] = filePaths;
  if (canceled || !filePath) return dismissed;
  return { success: true, filePath, fileSize: fs.statSync(filePath).size };
}
