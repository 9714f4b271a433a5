import { useEffect, useEffectEvent, useState } from "react";
import { failure, messageOf } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { tellUser } from "../../kit/ask.tsx";
import { Button } from "../../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox, PanelHeading } from "../../kit/panel.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { createSoundPlayer, usePlaying } from "../../sound/player.ts";
import { createRecorder, useRecording } from "../../sound/recorder.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import type { Actor } from "../../stores/cast.ts";
import { cloneSample, forgetSample, keepWithActor, useSampleClone } from "../voice/sample-clones.ts";
import styles from "./profile.module.css";

export interface VoiceSamplesOverlayProps {
  actor: Actor;
  onClose: () => void;
  onUpdate: (voice: Pick<Actor, "voiceId" | "voiceSamplePath" | "voiceReferences">) => void;
}

/** The voice of a real person, cloned anew from whatever they bring. */
export function VoiceSamplesOverlay({ actor, onClose, onUpdate }: VoiceSamplesOverlayProps) {
  const [recorder] = useState(createRecorder);
  const { phase, seconds, take } = useRecording(recorder);
  const clone = useSampleClone(actor.id);
  const isCloning = clone?.isCloning ?? false;
  const [trouble, setTrouble] = useState<string | null>(null);
  const isRecording = phase === "recording";
  const words = {
    name: actor.name || "Actor",
    description: actor.voiceDescription || "Natural speaking voice",
    actorId: actor.id,
  };

  async function improve(filePath: string) {
    const cloned = await cloneSample(words, filePath);
    if (!cloned.success) return;
    const { voiceId, samplePath } = cloned;
    onUpdate({ voiceId, voiceSamplePath: samplePath, voiceReferences: referencesWith(actor, samplePath) });
  }
  async function cloneTake(take: Blob) {
    setTrouble(null);
    try {
      await improve(await keepWithActor(words, take));
    } catch (error) {
      setTrouble(messageOf(error));
    }
  }
  const takeIn = useEffectEvent((take: Blob) => void cloneTake(take));
  useEffect(() => {
    if (take) takeIn(take);
  }, [take]);
  // What is cut off by closing is no sample.
  useEffect(() => recorder.reset, [recorder]);

  async function upload() {
    const picked = await bridge()!.voicePickAudioFile().catch(failure);
    if (picked.success) {
      await improve(picked.filePath);
    } else if (picked.error) void tellUser("The file can't be opened.", picked.error);
  }
  const record = () =>
    recorder.start().catch((error) => {
      console.warn("Mic access denied:", error);
      void tellUser("Microphone access denied. Check System Preferences → Privacy → Microphone.");
    });
  return (
    <Modal label={`Voice Samples — ${actor.name}`} onClose={onClose}>
      <ModalHeader title={`Voice Samples — ${actor.name}`} onClose={onClose} />
      <ModalBody>
        <PanelHeading title="Recorded Samples" />
        <Samples actor={actor} />
        {isCloning && (
          <p className={styles.cloning} role="status">
            <Spinner />
            Improving voice model…
          </p>
        )}
        <div className={styles.trouble}>
          {trouble && take && <ErrorBox message={trouble} onRetry={() => void cloneTake(take)} />}
          {clone && !isCloning && (
            <ErrorBox
              message={`The last sample has not become a voice yet. ${clone.reason}`}
              onRetry={() => void improve(clone.filePath)}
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
          onClick={isRecording ? recorder.stop : record}
        >
          {isRecording ? `Stop (${seconds}s)` : "Record New Lines"}
        </Button>
      </ModalFooter>
    </Modal>
  );
}

function Samples({ actor }: { actor: Actor }) {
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

/** With the new sample. The one that spoke for the actor until now stays among them. */
export function referencesWith(
  { voiceSamplePath, voiceReferences = [] }: Actor,
  samplePath: string | undefined,
): NonNullable<Actor["voiceReferences"]> {
  const known = new Set(voiceReferences.map(pathOf));
  const others = [voiceSamplePath, samplePath].filter((path) => path !== undefined && !known.has(path));
  return [...voiceReferences, ...new Set(others as string[])];
}

/** Earlier clones of one actor wrote their samples to the same file: it is listed once. */
export function samplesOf({
  voiceSamplePath,
  voiceReferences = [],
}: Actor): { name: string; path: string }[] {
  const others = [...new Set(voiceReferences.map(pathOf))].filter(
    (path) => path && path !== voiceSamplePath,
  ) as string[];
  return [
    ...(voiceSamplePath ? [{ name: "Original Recording", path: voiceSamplePath }] : []),
    ...others.map((path, index) => ({ name: `Sample ${index + 1}`, path })),
  ];
}

function pathOf(reference: NonNullable<Actor["voiceReferences"]>[number]): string | undefined {
  return typeof reference === "string" ? reference : reference.audioPath;
}
