/*
 * Shows the search for a voice and then its outcome, switching between two views by the voice
 * store's soughtFor. The outcome is either a list of designed voices or one voice of the library
 * at a time. Its buttons call nextPackageVoice and acceptPackageVoice, which write to the same
 * store, and the panel redraws from there. A redesign sets soughtFor again, so the waiting view
 * returns until the search ends.
 */
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Signs } from "../../kit/signs.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { Steps } from "../../kit/steps.tsx";
import { BesideFace, LastButtons } from "../create/beside-face.tsx";
import { CreationScreen } from "../create/creation-screen.tsx";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { acceptPackageVoice, nextPackageVoice, voiceWords } from "./design-voices.ts";
import { DesignedVoices } from "./designed-voices.tsx";
import { LibraryVoice } from "./library-voice.tsx";
import { TryLine } from "./try-line.tsx";
import styles from "./voice.module.css";
import { tellCantPlay } from "./voice-choice.ts";

/** Lies over the form while a voice is found for the actor. */
export function VoiceDesignPanel({ headshotPath }: { headshotPath?: string }) {
  const { creation } = useCreationPanel();
  const isDesigning = useStore(creation.voice, ({ soughtFor }) => soughtFor !== null);
  // Closing silences the player and hides the panel, but leaves the found voices in the store. It
  // doesn't cancel a running search either, and seekVoices sets isOpen again when that ends.
  const close = () => {
    creation.player.stop();
    creation.voice.setState({ isOpen: false });
  };
  return isDesigning ? <Designing onClose={close} /> : <Found headshotPath={headshotPath} onClose={close} />;
}

function Designing({ onClose }: { onClose: () => void }) {
  return (
    <CreationScreen title="Designing voice..." onClose={onClose} look="centred">
      <Spinner size={40} label="Designing voice" />
      <p className={styles.soft}>Creating 3 unique AI voices</p>
      <Steps
        steps={[
          { label: "Analyzing description", state: "active" },
          { label: "Synthesizing voice models", state: "waiting" },
          { label: "Rendering samples", state: "waiting" },
        ]}
      />
    </CreationScreen>
  );
}

/**
 * The subtitle counts from one while match counts from zero: match 0 of 3 reads "1 / 3". A single
 * library voice gets no counter. A status that isn't empty disables both buttons at the bottom, so
 * no other voice can be asked for or accepted meanwhile.
 */
function Found({ headshotPath, onClose }: { headshotPath?: string; onClose: () => void }) {
  const { creation } = useCreationPanel();
  const { mode, previews, matches, match, status, error } = useStore(creation.voice);
  const { name } = useActorForm();
  const isDesigned = mode === "designed";
  // Only the list of the current mode counts. LibraryVoice must not be drawn without voices,
  // because it takes apart matches[match] and would throw on an empty list; DesignedVoices merely
  // draws no rows.
  const hasVoices = (isDesigned ? previews : matches).length > 0;
  return (
    <BesideFace
      title={isDesigned ? "AI-Designed Voices" : "Voice Preview"}
      subtitle={
        !hasVoices
          ? undefined
          : isDesigned
            ? "3 unique voices created from your description"
            : matches.length > 1
              ? `${match + 1} / ${matches.length}`
              : undefined
      }
      onClose={onClose}
      headshotPath={headshotPath}
      name={name}
    >
      {!hasVoices && (
        <p className={styles.error} role="alert">
          <Signs>⚠</Signs> {error}
        </p>
      )}
      {isDesigned ? (
        <DesignedVoices onTrouble={tellCantPlay("the voice preview")} />
      ) : (
        hasVoices && <LibraryVoice onTrouble={tellCantPlay("the voice")} />
      )}
      {hasVoices && <TryLine words={voiceWords(creation)} />}
      <LastButtons>
        <Button
          size="large"
          icon="refresh"
          disabled={Boolean(status)}
          onClick={() => void nextPackageVoice(creation)}
        >
          {isDesigned ? "Redesign" : "Try Another"}
        </Button>
        <Button
          tone="gold"
          size="large"
          icon="check"
          disabled={!hasVoices || Boolean(status)}
          onClick={() => void acceptPackageVoice(creation)}
        >
          {isDesigned ? "Accept" : "Accept Voice"}
        </Button>
      </LastButtons>
    </BesideFace>
  );
}
