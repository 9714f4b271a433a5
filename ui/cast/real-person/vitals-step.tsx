/*
 * Draws the first wizard step as one block of labelled inputs, each tied to a form field by name.
 * The step takes no props, holds no state and hands nothing back. The field names are those that
 * vitalsOf and influencesOf later read from the actor form, so a field renamed here has to be
 * renamed there too.
 */
import { AgeField, FormField, HairField } from "../create/form-fields.tsx";
import styles from "./wizard.module.css";

/**
 * The star in the name's label is only text: this component checks no input and blocks no step.
 * The placeholders are examples, not values, so an untouched field isn't filled with them.
 */
export function VitalsStep() {
  return (
    <>
      <h2>Step 1 — Who Are You?</h2>
      <div className={styles.fields}>
        <div className={styles.wide}>
          <FormField field="name" label="NAME *" placeholder="Full name" autoFocus />
        </div>
        <h3>VITALS</h3>
        <AgeField />
        <FormField field="gender" label="Gender / Pronouns" placeholder="male, she/her…" />
        <FormField field="height" label="Height" placeholder="5′10″" />
        <FormField field="build" label="Build" placeholder="athletic…" />
        <FormField field="weight" label="Weight" placeholder="185 lbs…" />
        <FormField field="ethnicity" label="Ethnicity / Background" placeholder="Mexican-American…" />
        <HairField placeholder="black, curls…" />
        <FormField field="eyeColor" label="Eyes" placeholder="dark brown" />
        <FormField field="skinTone" label="Skin Tone" placeholder="deep brown, olive…" />
        <FormField
          field="distinguishingFeatures"
          label="Distinguishing Features"
          placeholder="strong jawline, gap in front teeth…"
        />
        <h3>
          INFLUENCES & TRAINING <small>(optional)</small>
        </h3>
        <FormField
          field="actingInfluences"
          label="Acting Influences"
          placeholder="silent-film clowns, a quiet cowboy…"
        />
        <FormField
          field="training"
          label="Training / Background"
          placeholder="film school, self-taught, ten years of improv…"
        />
        <div className={styles.wide}>
          <FormField field="knownFor" label="Known For" placeholder="dramatic intensity, physical comedy…" />
        </div>
      </div>
      <p className={styles.soft}>This is Hollywood. You're allowed to exaggerate. Nobody checks.</p>
    </>
  );
}
