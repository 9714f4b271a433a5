import fs from "node:fs";
import type { CharacterDialogue } from "../../common/direct/dialogue.ts";
import type { DirectorCastMember, DirectorRequest } from "../../common/direct/request.ts";
import { messageOf } from "../../common/result.ts";
import { asSentence } from "../../common/words.ts";
import { replaceVideoAudio } from "../media/join.ts";
import { getVideoDuration } from "../media/measure.ts";
import { isOnDisk } from "../media/media-files.ts";
import { newTakeFile } from "../media/takes.ts";
import { generateDialogueAudio } from "../services/voice/dialogue-audio.ts";
import { groupDialogueByCharacter, parseDialogue } from "../services/voice/dialogue-lines.ts";
import { cloneVoiceFromFile, isVoiceGone } from "../services/voice/voices.ts";
import type { Run } from "./engine.ts";

/** A scene's dialogue in the voices of its cast. */
export interface Speech {
  track: string;
  seconds: number;
}

/** All that is said in a scene, speaker by speaker. */
export function dialogueOf({ dialogueLines, sceneText = "" }: DirectorRequest): CharacterDialogue[] {
  const lines = dialogueLines ?? parseDialogue(sceneText);
  const named = lines.map((line) => ({ ...line, characterName: nameOnScreen(line) }));
  return groupDialogueByCharacter(named, new Map());
}

/** Has a dialogue spoken in the voices of its cast. Null where the video model is to speak instead: it speaks either all
 *  of a scene or nothing, so a single voice or line that is missing decides. */
export async function speakDialogue(run: Run, dialogue: CharacterDialogue[]): Promise<Speech | null> {
  const { actors = [] } = run.request;
  const cast = new Map(actors.map((member) => [nameOnScreen(member), member]));
  const speakers = dialogue.map(({ characterName }) => ({ characterName, member: cast.get(characterName) }));
  const silent = speakers.filter(({ member }) => !member?.voiceId && !isOnDisk(member?.voiceSamplePath));
  if (silent.length === speakers.length) return null;
  if (silent.length > 0) return leftToModel(run, `no voice is cast for ${namesOf(silent)}`);

  try {
    const asked = speakers.map(({ member }) => voiceOf(run, member!));
    // A voice that is cloned when the run has ended would stay in the user's account.
    await Promise.allSettled(asked);
    const voices = await Promise.all(asked);
    const gone = speakers.filter((_, i) => voices[i] === null);
    if (gone.length > 0) {
      return leftToModel(run, `the voice of ${namesOf(gone)} is gone — choose another one in the Cast panel`);
    }
    const spoken = await generateDialogueAudio(
      run.studio,
      dialogue.map((character, i) => ({ ...character, voiceId: voices[i] })),
      run.takeFolder,
    );
    run.temporaryFiles.push(...Object.values(spoken.perCharacterPaths));
    if (!spoken.success) throw new Error(spoken.error);
    run.temporaryFiles.push(spoken.mixedAudioPath);
    return { track: spoken.mixedAudioPath, seconds: await getVideoDuration(spoken.mixedAudioPath) };
  } catch (error) {
    return leftToModel(run, `a line could not be spoken: ${messageOf(error)}`);
  }
}

/** The speech, if it is over before the take is. */
export function fittingSpeech(run: Run, speech: Speech | null, takeSeconds: number): Speech | null {
  if (!speech || speech.seconds <= takeSeconds + trailingSilence) return speech;
  const [spoken, filmed] = [speech.seconds, takeSeconds].map(Math.ceil);
  return leftToModel(run, `it lasts ${spoken}s and the take ${filmed}s — extend the scene duration`);
}

const trailingSilence = 0.3;

/** Makes the scene's take of a filmed clip, with the speech under it. What is filmed is kept in any case. */
export async function finishTake(
  run: Run,
  clip: string,
  speech?: Speech | null,
  seconds?: number,
): Promise<{ videoPath: string; hasSpeech: boolean }> {
  const videoPath = newTakeFile(run.takeFolder, run.studio.clock.now());
  if (speech) {
    try {
      await replaceVideoAudio(clip, speech.track, videoPath, seconds);
      run.temporaryFiles.push(clip);
      return { videoPath, hasSpeech: true };
    } catch (error) {
      run.warn(
        `The dialogue could not be laid under this take, which is kept without it: ${messageOf(error)}`,
      );
    }
  }
  fs.renameSync(clip, videoPath);
  return { videoPath, hasSpeech: false };
}

/** Null when the service no longer knows it. A member who brings a recording gets a voice for this run. */
async function voiceOf(run: Run, member: DirectorCastMember): Promise<string | null> {
  const { voiceId, voiceSamplePath, voiceDescription, actorName, characterName } = member;
  if (voiceId) return (await isVoiceGone(run.studio, voiceId)) ? null : voiceId;
  run.report("preparing");
  console.log(`[director] On-demand voice clone for "${characterName}" from ${voiceSamplePath}`);
  const clone = await cloneVoiceFromFile(
    run.studio,
    actorName || characterName || "Actor",
    voiceDescription || "Natural speaking voice",
    voiceSamplePath!,
    run.takeFolder,
  );
  run.temporaryVoices.push(clone.voiceId);
  run.temporaryFiles.push(clone.samplePath);
  return clone.voiceId;
}

function leftToModel(run: Run, why: string): null {
  run.warn(asSentence(`The video model speaks the dialogue of this take itself: ${why}`), "at once");
  return null;
}

function nameOnScreen({ characterName }: { characterName: string }): string {
  return characterName.trim().toUpperCase();
}

function namesOf(speakers: { characterName: string }[]): string {
  return speakers.map(({ characterName }) => characterName).join(", ");
}
