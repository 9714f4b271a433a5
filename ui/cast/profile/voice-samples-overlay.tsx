import { useEffect, useEffectEvent, useState } from "react";
import { messageOf } from "../../../common/result.ts";
import { tellUser } from "../../kit/ask.tsx";
import { Button } from "../../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox, PanelHeading } from "../../kit/panel.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { createSoundPlayer, usePlaying } from "../../sound/player.ts";
import { createRecorder, useRecording } from "../../sound/recorder.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { type Actor, useCastStore } from "../../stores/cast.ts";
import { soundAt } from "../real-person/kept-recording.ts";
import { pickAudioFile, startVoiceRecording } from "../real-person/own-voice.ts";
import { cloneSample, forgetSample, keepWithActor, pathOf, useSampleClone } from "../voice/sample-clones.ts";
import styles from "./profile.module.css";

export interface VoiceSamplesOverlayProps {
  actor: Actor;
  onClose: () => void;
}

/** The voice of a real person, cloned anew from whatever they bring. */
export function VoiceSamplesOverlay({ actor, onClose }: VoiceSamplesOverlayProps) {
  const [recorder] = useState(createRecorder);
  const { phase, seconds, take } = useRecording(recorder);
  const clone = useSampleClone(actor.id);
  const isCloning = Boolean(clone?.order);
  const [trouble, setTrouble] = useState<string | null>(null);
  const isRecording = phase === "recording";
  const words = {
    name: actor.name || "Actor",
    description: actor.voiceDescription || "Natural speaking voice",
    actorId: actor.id,
  };

  /** The recording is the actor's from the start, whatever becomes of the voice. */
  async function addSample(load: () => Blob | Promise<Blob>, filePath?: string) {
    setTrouble(null);
    try {
      const path = await keepWithActor(words, await load());
      useCastStore.getState().updateActor(actor.id, withSample(actor, path), "Voice samples updated");
      await cloneSample(words, filePath ?? path, path);
    } catch (error) {
      setTrouble(messageOf(error));
    }
  }
  const addFile = (filePath: string) => void addSample(() => soundAt(filePath), filePath);
  const takeIn = useEffectEvent((take: Blob) => void addSample(() => take));
  useEffect(() => {
    if (take) takeIn(take);
  }, [take]);
  // What is cut off by closing is no sample.
  useEffect(() => recorder.reset, [recorder]);

  async function upload() {
    const filePath = await pickAudioFile();
    if (filePath) addFile(filePath);
  }
  return (
    <Modal label={`Voice Samples — ${actor.name}`} width={600} onClose={onClose}>
      <ModalHeader title={`Voice Samples — ${actor.name}`} onClose={onClose} />
      <ModalBody>
        <PanelHeading title="Recorded Samples" />
        <SampleList actor={actor} />
        {isCloning && (
          <p className={styles.cloning} role="status">
            <Spinner />
            Improving voice model…
          </p>
        )}
        <div className={styles.trouble}>
          {trouble && (
            <ErrorBox message={trouble} onRetry={take ? () => void addSample(() => take) : undefined} />
          )}
          {clone && !isCloning && (
            <ErrorBox
              message={`The last sample has not become a voice yet. ${clone.reason}`}
              onRetry={() => addFile(clone.filePath)}
              onDismiss={() => forgetSample(actor.id)}
            />
          )}
        </div>
      </ModalBody>
      <ModalFooter>
        <small className={styles.footnote}>Each sample improves your voice clone's accuracy</small>
        <Button icon="upload" disabled={isCloning || isRecording} onClick={() => void upload()}>
          Upload Audio File
        </Button>
        <Button
          tone="gold"
          icon={isRecording ? "stop" : "microphone"}
          disabled={isCloning}
          onClick={isRecording ? recorder.stop : () => void startVoiceRecording(recorder)}
        >
          {isRecording ? `Stop (${seconds}s)` : "Record New Lines"}
        </Button>
      </ModalFooter>
    </Modal>
  );
}

function SampleList({ actor }: { actor: Actor }) {
  const [player] = useState(createSoundPlayer);
  const playing = usePlaying(player);
  useEffect(() => player.stop, [player]);
  const samples = samplesOf(actor);
  if (samples.length === 0) return <p className={styles.soft}>No recordings yet</p>;
  return (
    <ul className={styles.samples}>
      {samples.map(({ name, path }) => (
        <li key={path}>
          <VoiceButton
            label={name}
            isPlaying={playing === path}
            onPress={() => void player.toggle(path, path).catch(() => tellUser(`${name} can't be played.`))}
          />
          <b>{name}</b>
          <Waveform voice={path} bars={40} player={player} sound={path} />
        </li>
      ))}
    </ul>
  );
}

type Samples = Pick<Actor, "voiceSamplePath" | "voiceReferences">;

/** The first recording keeps its place; each new one joins the others. A voice of the service's library has none, and no
 *  other stands for it. */
export function withSample(actor: Actor, path: string): Samples {
  const { voiceId, voiceSamplePath, voiceReferences = [] } = actor;
  if (!voiceId && !voiceSamplePath) return { voiceSamplePath: path };
  const isKnown = [voiceSamplePath, ...voiceReferences.map(pathOf)].includes(path);
  return isKnown ? {} : { voiceReferences: [...voiceReferences, path] };
}

/** Earlier clones of one actor wrote their samples to the same file: it is listed once. */
export function samplesOf({
  voiceSamplePath,
  voiceSource,
  voiceReferences = [],
}: Actor): { name: string; path: string }[] {
  const others = [...new Set(voiceReferences.map(pathOf))].filter(
    (path) => path && path !== voiceSamplePath,
  ) as string[];
  return [
    ...(voiceSamplePath ? [{ name: firstNames[voiceSource ?? "cloned"], path: voiceSamplePath }] : []),
    ...others.map((path, index) => ({ name: `Sample ${index + 1}`, path })),
  ];
}

const firstNames = {
  cloned: "Original Recording",
  designed: "Designed Voice",
  library: "Library Voice",
};
