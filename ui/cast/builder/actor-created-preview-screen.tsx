/*
 * Shows the finished actor for a last look before it joins the library. The profile, the portrait
 * and the accepted voice come from three stores of the same creation, and nothing is added to the
 * cast until the button is pressed. Then the actor is created, and its id is handed first to
 * stored and then to finish. Going back to tweak merely sets the step, so the profile, portrait
 * and voice stay in their stores.
 */
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Signs } from "../../kit/signs.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { BesideFace, LastButtons } from "../create/beside-face.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { onFirstPress } from "../first-press.ts";
import { chipColor } from "../vocabulary.ts";
import { createBuilderActor } from "./create-actor.ts";
import styles from "./result.module.css";

export function ActorCreatedPreviewScreen() {
  const { creation, stored, finish } = useCreationPanel();
  const { profile } = useStore(creation.builder);
  const { headshotPath } = useStore(creation.look);
  // May be missing, as an actor can be finished without a voice. The row then shows the plain word
  // "Voice" and no sign of a match.
  const voice = useStore(creation.voice, ({ accepted }) => accepted);
  // The profile is null in a fresh builder, so this screen may be shown only once the ingredients
  // have been made into one.
  const { name, age, resolvedGender, ethnicity, score, influences, training, features, vibes } = profile!;
  const { buildChip, heightChip, hairChip, accentChip, qualChip, allChips } = profile!;
  // With no influence, feature or vibe among the chips the sections for these stay away, and the
  // whole list is shown under one title instead. Chips for build, voice or training can then
  // appear twice.
  const isUnsorted = influences.length + features.length + vibes.length === 0;

  function addToRoster() {
    const actorId = createBuilderActor(creation);
    // Without an id no actor was made; the screen stays open and neither callback runs.
    if (!actorId) return;
    stored(actorId);
    finish(actorId);
  }
  return (
    <BesideFace
      title="✨ ACTOR CREATED"
      subtitle="Review before adding to roster"
      headshotPath={headshotPath}
      badge="AI Generated"
      name={name}
      caption={[age, resolvedGender, ethnicity].filter(Boolean).join(" · ")}
    >
      <p>
        <b className={styles.score} data-good={score >= 80 ? "" : undefined}>
          {score}%
        </b>
        <span className={styles.soft}> complete</span>
      </p>
      <Chips chips={[buildChip, heightChip, hairChip, ...vibes]} />
      <div className={styles.voice}>
        <Icon name="microphone" />
        <b>{voice?.name ?? "Voice"}</b>
        <Waveform voice={voice?.voiceId ?? ""} />
        <Chips chips={[accentChip, qualChip]} />
        {voice && (
          <span className={styles.matched}>
            <Signs>✓</Signs> Matched
          </span>
        )}
      </div>
      <Chips title="Acting Influences" chips={influences} />
      <Chips title="Training" chips={training} />
      <Chips title="Distinctive Features" chips={features} />
      {isUnsorted && <Chips title="Character DNA" chips={allChips} />}
      <LastButtons>
        <Button size="large" onClick={() => creation.builder.setState({ step: "builder" })}>
          ← Tweak
        </Button>
        <Button tone="gold" size="large" onClick={onFirstPress(addToRoster)}>
          Add to Roster
        </Button>
      </LastButtons>
    </BesideFace>
  );
}

/**
 * The text of a chip is also its React key, so one list should not name the same chip twice.
 */
function Chips({ title, chips }: { title?: string; chips: (string | undefined)[] }) {
  // Single chips such as build or accent are undefined when none was chosen. If nothing remains,
  // the title goes too, so no heading stands over an empty list.
  const present = chips.filter((chip) => chip !== undefined);
  if (present.length === 0) return null;
  return (
    <div className={styles.chips}>
      {title && (
        <h2>
          <Signs>{title}</Signs>
        </h2>
      )}
      {present.map((chip) => (
        <Badge key={chip} colour={chipColor(chip)}>
          {chip}
        </Badge>
      ))}
    </div>
  );
}
