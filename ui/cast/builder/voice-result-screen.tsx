import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { BesideFace, LastButtons } from "../create/beside-face.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { DesignedVoices } from "../voice/designed-voices.tsx";
import { TryLine } from "../voice/try-line.tsx";
import { matchName } from "../voice/voice-choice.ts";
import styles from "./result.module.css";
import { acceptBuilderVoice, redesignVoices, showAnotherVoice } from "./voice-step.ts";

export function VoiceResultScreen() {
  const { creation } = useCreationPanel();
  const { builder, builderVoice } = creation;
  const { profile, headshotPath, name, voiceDescription, isFindingVoices } = useStore(builder);
  const { mode, previews, matches, status, error } = useStore(builderVoice);
  const isDesigned = mode === "designed";
  const hasVoices = (isDesigned ? previews : matches).length > 0;
  const isBusy = isFindingVoices || Boolean(status);
  const toLook = () => builder.setState({ step: "headshot-result" });
  return (
    <BesideFace
      title={isDesigned ? "🎙 AI-DESIGNED VOICES" : "🎙 VOICE MATCH"}
      subtitle={
        isDesigned
          ? "Step 2 of 2 — 3 unique voices created. Pick one."
          : "Step 2 of 2 — Preview and accept a voice"
      }
      onBack={toLook}
      backTip="Back to headshot"
      headshotPath={headshotPath}
      badge={isDesigned ? "AI Designed" : undefined}
      name={profile!.name}
      caption={`${profile!.age} · ${profile!.resolvedGender}`}
    >
      {isDesigned ? (
        <>
          <p className={styles.quote}>“{voiceDescription}”</p>
          <DesignedVoices creation={creation} choice={builderVoice} label="Voice Option" />
          <p className={styles.hint}>
            {hasVoices
              ? "Click ▶ on each to hear it · click the card to select · hit Redesign for 3 brand-new options"
              : "No voice previews available. Try redesigning."}
          </p>
        </>
      ) : hasVoices ? (
        <LibraryVoice />
      ) : (
        <div>
          <p>No voices found. Try adjusting your voice chips.</p>
          {error && <p className={styles.error}>⚠ {error}</p>}
        </div>
      )}
      {hasVoices && (
        <TryLine
          creation={creation}
          choice={builderVoice}
          words={{ name: `${name.trim() || "Actor"} Voice`, description: voiceDescription }}
          generating="Generating…"
          disabled={isFindingVoices}
        />
      )}
      <LastButtons>
        <Button size="large" onClick={toLook}>
          ← Look
        </Button>
        <Button
          size="large"
          icon="refresh"
          waiting={isFindingVoices}
          disabled={Boolean(status)}
          onClick={() => void (isDesigned ? redesignVoices : showAnotherVoice)(creation)}
        >
          {isDesigned
            ? isFindingVoices
              ? "Designing…"
              : "Redesign All 3"
            : isFindingVoices
              ? "Fetching…"
              : "Try Another"}
        </Button>
        <Button tone="gold" size="large" disabled={isBusy} onClick={() => void acceptBuilderVoice(creation)}>
          Accept →
        </Button>
      </LastButtons>
    </BesideFace>
  );
}

function LibraryVoice() {
  const { creation } = useCreationPanel();
  const { matches, match } = useStore(creation.builderVoice);
  const { name, accent, description, previewUrl, voiceId } = matches[match]!;
  const { player } = creation;
  const isPlaying = usePlaying(player) === matchName;
  const isLast = match === matches.length - 1;
  return (
    <div className={styles.library}>
      <VoiceButton
        label={name}
        isPlaying={isPlaying}
        disabled={!previewUrl}
        onPress={() =>
          void player
            .toggle(matchName, previewUrl!)
            .catch((error) => console.warn("[voice] The preview can't be played:", error))
        }
      />
      <div>
        <b>{name}</b>
        <small>
          {[accent, `${match + 1} / ${matches.length}`, isLast && "more available"]
            .filter(Boolean)
            .join(" · ")}
        </small>
      </div>
      <Waveform voice={voiceId} player={player} sound={matchName} />
      <small>~15s</small>
      {description && <p>{description}</p>}
    </div>
  );
}
