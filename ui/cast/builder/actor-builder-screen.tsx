/*
 * Collects the ingredients of a new actor and starts the painting of the portrait. The fields hold
 * nothing themselves: they read from the builder store of the current creation and write straight
 * back to it, so the ingredients are still there when a later step leads back here. The button at
 * the bottom stays locked until both gender and ethnicity are chosen, and its tip shows the price
 * of one portrait. What follows after the press is shown by other screens, as the step in the
 * store moves on.
 */
import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { Chip } from "../../kit/chip.tsx";
import { Slider } from "../../kit/slider.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { CreationScreen } from "../create/creation-screen.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { agePresets, ethnicityOptions } from "../vocabulary.ts";
import styles from "./builder.module.css";
import { ActorZone, Palette } from "./chips.tsx";
import { generateActorHeadshot } from "./headshot.ts";
import type { GenderChoice } from "./profile.ts";

/**
 * The ids go into the store, the labels are just for show. "surprise" is a choice but no gender:
 * the profile made from the ingredients holds the one that was drawn for it.
 */
const genders: { id: GenderChoice; label: string }[] = [
  { id: "male", label: "Male" },
  { id: "female", label: "Female" },
  { id: "non-binary", label: "Non-binary" },
  { id: "androgynous", label: "Androgynous" },
  { id: "surprise", label: "🎲 Surprise" },
];

export function ActorBuilderScreen() {
  const { creation, leave } = useCreationPanel();
  // The whole state is followed, so each letter typed and each step of the slider renders the
  // screen again. An age preset is lit within five years of the chosen age: a preset of 30 is lit
  // from 25 to 35, and two presets that lie close together can be lit at once.
  const { name, age, gender, ethnicity } = useStore(creation.builder);
  // Zustand merges what it is given into the state, so a change that names one ingredient leaves
  // the others as they are.
  const change = creation.builder.setState;
  const prices = usePortraitPrices();
  // Both begin as null, and pressing the chosen chip once more sets it back to null, which locks
  // the button again. Age has a value from the start, and an empty name is replaced in the
  // profile, so neither has to be checked.
  const isReady = Boolean(gender && ethnicity);
  return (
    <CreationScreen
      title="🎨 ACTOR BUILDER"
      subtitle="Drag ingredients onto the actor"
      onClose={leave}
      footer={
        <>
          {!isReady && <span className={styles.hint}>Select gender + ethnicity to unlock</span>}
          <Button tone="quiet" onClick={leave}>
            Back
          </Button>
          <Button
            tone="gold"
            size="large"
            disabled={!isReady}
            data-tip={prices.one}
            onClick={() => void generateActorHeadshot(creation)}
          >
            Generate Actor
          </Button>
        </>
      }
    >
      <div className={styles.builder}>
        <div className={styles.traits}>
          <div className={styles.trait}>
            <TextField
              label="Name"
              placeholder="AI Actor"
              value={name}
              onChange={(name) => change({ name })}
            />
            <Slider
              label="Age"
              shown={age}
              min={5}
              max={85}
              value={age}
              onChange={(age) => change({ age })}
            />
            <div className={styles.choices}>
              {agePresets.map(({ label, value }) => (
                <Chip
                  key={label}
                  selected={Math.abs(age - value) <= 5}
                  onClick={() => change({ age: value })}
                >
                  {label}
                </Chip>
              ))}
            </div>
          </div>
          <div className={styles.trait}>
            <fieldset>
              <legend>Gender</legend>
              {genders.map(({ id, label }) => (
                <Chip
                  key={id}
                  selected={id === gender}
                  onClick={() => change({ gender: id === gender ? null : id })}
                >
                  {label}
                </Chip>
              ))}
            </fieldset>
            <fieldset>
              <legend>Ethnicity</legend>
              {ethnicityOptions.map((each) => (
                <Chip
                  key={each}
                  selected={each === ethnicity}
                  onClick={() => change({ ethnicity: each === ethnicity ? null : each })}
                >
                  {each}
                </Chip>
              ))}
            </fieldset>
          </div>
        </div>
        <ActorZone />
        <Palette />
      </div>
    </CreationScreen>
  );
}
