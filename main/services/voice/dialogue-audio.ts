import fs from "node:fs";
import path from "node:path";
import type {
  CharacterDialogue,
  DialogueAudioResult,
  DialogueLine,
} from "../../../common/direct/dialogue.ts";
import { messageOf } from "../../../common/result.ts";
import { concatenateAudioFiles } from "../../media/join.ts";
import type { Studio } from "../../studio.ts";
import { textToSpeechFile } from "./sounds.ts";
import { VoiceError } from "./voice-service.ts";

/** The service is asked for so many lines at once. */
const batchSize = 5;

/** Speaks a scene's lines in script order, each in its character's voice, into one track. Never throws: a line that
 *  cannot be spoken fails the whole track. The files of the single lines stay; who asked for them deletes them. */
export async function generateDialogueAudio(
  studio: Studio,
  characters: CharacterDialogue[],
  outputFolder: string,
): Promise<DialogueAudioResult> {
  const started = studio.clock.now();
  const perCharacterPaths: Record<string, string> = {};
  try {
    const lines = await speakLines(studio, characters, outputFolder, ({ characterName, file }, index) => {
      perCharacterPaths[`${characterName}_${index}`] = file;
    });
    const mixedAudioPath = path.join(outputFolder, `dialogue_mixed_${studio.clock.now()}.m4a`);
    await concatenateAudioFiles(
      lines.map(({ file }) => file),
      mixedAudioPath,
    );
    const seconds = ((studio.clock.now() - started) / 1000).toFixed(1);
    console.log(`[dialogue] ✓ Sequential dialogue ready in ${seconds}s: ${mixedAudioPath}`);
    return { success: true, mixedAudioPath, perCharacterPaths };
  } catch (error) {
    console.error(`[dialogue] Failed: ${messageOf(error)}`);
    return { success: false, mixedAudioPath: "", perCharacterPaths, error: messageOf(error) };
  }
}

export interface SpokenLine extends DialogueLine {
  file: string;
}

/** Speaks a scene's lines, each in its character's voice and into a file of its own, and answers them in script order.
 *  `onSpoken` hears of each file, also when another line can't be spoken: who asked for them deletes them. */
export async function speakLines(
  studio: Studio,
  characters: CharacterDialogue[],
  outputFolder: string,
  onSpoken: (line: SpokenLine, index: number) => void,
): Promise<SpokenLine[]> {
  const voices = characters.map(
    ({ characterName, voiceId }) => `${characterName} (${voiceId || "no voice"})`,
  );
  console.log(`[dialogue] Characters: ${voices.join(", ")}`);
  fs.mkdirSync(outputFolder, { recursive: true });

  const lines = voicedLines(characters);
  if (lines.length === 0) throw new Error("No dialogue lines with voice IDs found");
  console.log(`[dialogue] Generating ${lines.length} TTS lines in batches of ${batchSize}…`);

  async function speak({ voiceId, ...line }: VoicedLine, index: number): Promise<SpokenLine> {
    const { characterName, text } = line;
    const file = path.join(outputFolder, lineFileName(index, characterName, studio.clock.now()));
    await textToSpeechFile(studio, text, voiceId, file).catch((error) => {
      if (error.code !== "VOICE_GONE") throw error;
      throw new VoiceError(
        error.code,
        `ElevenLabs doesn't have the voice of ${characterName} any more. Choose another one in the Cast panel.`,
      );
    });
    const spoken = { ...line, file };
    onSpoken(spoken, index);
    console.log(`[dialogue] ✓ Line ${index + 1}/${lines.length} (${characterName}): "${text.slice(0, 50)}"`);
    return spoken;
  }
  const spoken: SpokenLine[] = [];
  for (let first = 0; first < lines.length; first += batchSize) {
    const batch = lines.slice(first, first + batchSize);
    // All are waited for, also after a failure, so that no file turns up when the caller has cleaned up.
    const answers = await Promise.allSettled(batch.map((line, index) => speak(line, first + index)));
    for (const answer of answers) {
      if (answer.status === "rejected") throw answer.reason;
      spoken.push(answer.value);
    }
  }
  return spoken;
}

interface VoicedLine extends DialogueLine {
  voiceId: string;
}

/** In script order. Lines that are still empty are left out: the service refuses to speak nothing. */
function voicedLines(characters: CharacterDialogue[]): VoicedLine[] {
  return characters
    .flatMap(({ characterName, voiceId, lines }) => {
      if (voiceId) return lines.map((line) => ({ ...line, characterName, voiceId }));
      console.warn(`[dialogue] No voiceId for "${characterName}" — skipping`);
      return [];
    })
    .filter(({ text }) => text.trim())
    .sort((one, other) => one.orderIndex - other.orderIndex);
}

function lineFileName(index: number, characterName: string, time: number): string {
  const name = characterName.replace(/\s+/g, "_").replace(/[^A-Za-z0-9_]/g, "");
  return `line_${String(index).padStart(3, "0")}_${name}_${time}.mp3`;
}
