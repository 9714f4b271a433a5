/*
 * Shows what there is for the film's sound under two tabs, music takes and sound effects, and
 * moves to the tab where something is being made. The counts and the signs of work come from the
 * compose store; the chosen tab and the chosen take are kept here. MusicTakes adds the keys for
 * choosing and rating, and below its cards the button for another take and the imported sounds. On
 * leaving, the panel stops the players of all three lists.
 */
import { useEffect, useState } from "react";
import type { MusicTakeRecord } from "../../../common/compose/takes.ts";
import { Button } from "../../kit/button.tsx";
import { useKeys } from "../../kit/keys.ts";
import { EmptyState } from "../../kit/panel.tsx";
import { createSoundPlayer } from "../../sound/player.ts";
import { useComposeStore } from "../../stores/compose.ts";
import { isInput } from "../prompt/compose-panel.tsx";
import { TabbedPanel } from "../tabbed-panel.tsx";
import { ImportAudio, stopImportedAudio } from "./import-audio.tsx";
import { MusicTakeCard } from "./music-take-card.tsx";
import { SoundEffects, stopSoundEffects } from "./sound-effects.tsx";
import styles from "./takes.module.css";

/**
 * For the music takes only; effects and imported sounds have players of their own.
 */
const player = createSoundPlayer();

/** All that was composed, made and brought along for the film's sound. */
export function ComposeRightPanel() {
  const [tab, setTab] = useState<"music-takes" | "sfx-takes">("music-takes");
  const music = useComposeStore((state) => state.musicTakes.length);
  const effects = useComposeStore((state) => state.sfxTakes.length);
  // Whoever asks for music or a sound sees where it will come.
  const isComposing = useComposeStore((state) => state.isLoading);
  // It acts when composing begins. Its end leaves the tab alone, so a tab chosen meanwhile stays.
  // The void keeps the effect from returning a value, which React would take for a clean-up.
  useEffect(() => void (isComposing && setTab("music-takes")), [isComposing]);
  const isMakingSound = useComposeStore((state) => state.isSfxLoading);
  // Runs after the effect above, so if both kinds are in work when the panel opens, the sound
  // effects are shown.
  useEffect(() => void (isMakingSound && setTab("sfx-takes")), [isMakingSound]);
  // With no dependencies the clean-up runs when the panel goes, not at a change of tab. The
  // players live outside the components and would otherwise play on.
  useEffect(
    () => () => {
      player.stop();
      stopSoundEffects();
      stopImportedAudio();
    },
    [],
  );
  // Three takes give "MUSIC TAKES (3)"; with none the label stands without a number.
  const named = (label: string, count: number) => (count > 0 ? `${label} (${count})` : label);
  return (
    <TabbedPanel
      label="What was made"
      tabs={[
        { id: "music-takes", label: named("MUSIC TAKES", music) },
        { id: "sfx-takes", label: named("SOUND EFFECTS", effects) },
      ]}
      selected={tab}
      onSelect={setTab}
    >
      <div className={styles.takes}>{tab === "music-takes" ? <MusicTakes /> : <SoundEffects />}</div>
    </TabbedPanel>
  );
}

function MusicTakes() {
  const { musicTakes, isLoading, _composeCallback } = useComposeStore();
  /** A place in the list: a new piece slides into it. */
  const [selected, setSelected] = useState<number | null>(null);

  const rate = (rating: MusicTakeRecord["rating"]) => (press: KeyboardEvent) => {
    // With nothing chosen, or a place beyond the end of the list, there is no take and the key
    // does nothing.
    const take = selected === null ? undefined : musicTakes[selected];
    if (take && !isInput(press.target)) useComposeStore.getState().updateMusicTake(take.id, { rating });
  };
  // The keys 1 to 9 stand for places from the top, not for the numbers on the cards: 1 chooses the
  // newest take. A key without a take at its place is ignored.
  const choices = Array.from({ length: 9 }, (_, at) => [
    String(at + 1),
    (press: KeyboardEvent) => {
      if (!isInput(press.target) && musicTakes[at]) setSelected(at);
    },
  ]);
  // Escape has a handler only while a take is chosen.
  useKeys({
    ...Object.fromEntries(choices),
    g: rate("green"),
    y: rate("yellow"),
    "shift+r": rate("red"),
    escape: selected !== null && (() => setSelected(null)),
  });

  return (
    <>
      {musicTakes.length === 0 && (
        <EmptyState title="No takes yet" text="Click COMPOSE to generate your first take" />
      )}
      {musicTakes.map((take, position) => (
        <MusicTakeCard
          key={take.id}
          take={take}
          position={position}
          player={player}
          isSelected={position === selected}
          onSelect={() => setSelected(position === selected ? null : position)}
        />
      ))}
      {musicTakes.length > 0 && (
        <Button
          size="small"
          disabled={!_composeCallback || isLoading}
          onClick={() => void _composeCallback?.()}
        >
          Generate Another
        </Button>
      )}
      <ImportAudio />
    </>
  );
}
