import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Signs } from "../../kit/signs.tsx";
import { BesideFace, LastButtons } from "../create/beside-face.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { DesignedVoices } from "../voice/designed-voices.tsx";
import { LibraryVoice } from "../voice/library-voice.tsx";
import { TryLine } from "../voice/try-line.tsx";
import styles from "./result.module.css";
import { acceptBuilderVoice, redesignVoices, showAnotherVoice } from "./voice-step.ts";

export function VoiceResultScreen() {
  const { creation } = useCreationPanel();
  const { builder, voice } = creation;
  const { profile, name, voiceDescription, isFindingVoices } = useStore(builder);
  const { headshotPath } = useStore(creation.look);
  const { mode, previews, matches, match, status, error } = useStore(voice);
  const isDesigned = mode === "designed";
  const hasVoices = (isDesigned ? previews : matches).length > 0;
  const isBusy = isFindingVoices || Boolean(status);
  const toLook = () => builder.setState({ step: "headshot" });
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
          <DesignedVoices label="Voice Option" />
          <p className={styles.hint}>
            {hasVoices
              ? "Click ▶ on each to hear it · click the card to select · hit Redesign for 3 brand-new options"
              : "No voice previews available. Try redesigning."}
          </p>
        </>
      ) : hasVoices ? (
        <LibraryVoice
          remark={`${match + 1} / ${matches.length}${match === matches.length - 1 ? " · more available" : ""}`}
          length="~15s"
        >
          {matches[match]!.description && <p>{matches[match]!.description}</p>}
        </LibraryVoice>
      ) : (
        <div>
          <p>No voices found. Try adjusting your voice chips.</p>
          {error && (
            <p className={styles.error}>
              <Signs>⚠</Signs> {error}
            </p>
          )}
        </div>
      )}
      {hasVoices && (
        <TryLine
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
