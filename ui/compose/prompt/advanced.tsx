import { Toggle } from "../../kit/checkbox.tsx";
import { Choices } from "../../kit/choices.tsx";
import { Field } from "../../kit/field.tsx";
import { Section } from "../../kit/section.tsx";
import { Select } from "../../kit/select.tsx";
import { Slider } from "../../kit/slider.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useMusicSettings } from "../music-settings.ts";
import { dynamics, musicalKeys, tempos } from "./music-words.ts";
import styles from "./prompt.module.css";

/** Folded, it says what differs from the usual. */
export function Advanced() {
  const music = useMusicSettings();
  const usual = useMusicSettings.getInitialState();
  const set = useMusicSettings.setState;
  const changed = [
    music.tempo !== usual.tempo && music.tempo,
    music.energy !== usual.energy && `${music.energy}%`,
    music.dynamics !== usual.dynamics && music.dynamics,
    music.key !== usual.key && music.key,
    !music.isSceneAware && "no video",
  ].filter(Boolean);
  return (
    <Section look="caps" title="Advanced" chosen={changed.join(" · ")}>
      <Field label="TEMPO">
        {() => (
          <Choices label="Tempo" choices={tempos} chosen={music.tempo} onChoose={(tempo) => set({ tempo })} />
        )}
      </Field>
      <Slider
        label="ENERGY"
        value={music.energy}
        shown={`${music.energy}%`}
        ends={["Sparse", "Dense"]}
        onChange={(energy) => set({ energy })}
      />
      <Field label="DYNAMICS">
        {() => (
          <Choices
            label="Dynamics"
            choices={dynamics}
            chosen={music.dynamics}
            onChoose={(dynamics) => set({ dynamics })}
          />
        )}
      </Field>
      <Select
        label="KEY"
        value={music.key}
        options={[
          { value: "auto", label: "Auto" },
          ...musicalKeys.map((key) => ({ value: key, label: key.replace("b ", "♭ ") })),
        ]}
        onChange={(key) => set({ key })}
      />
      <div className={styles.aware}>
        <Toggle checked={music.isSceneAware} onChange={(isSceneAware) => set({ isSceneAware })}>
          SCENE-AWARE
        </Toggle>
        <small>AI watches the scene video to match pacing and cuts</small>
        {music.isSceneAware && <small>ON — using best take from selected scenes</small>}
      </div>
      <TextArea
        label="CUSTOM PROMPT"
        rows={3}
        value={music.customPrompt}
        onChange={(customPrompt) => set({ customPrompt })}
        placeholder={'e.g. "like a lonely desert guitar"\n"starts with solo cello"\n"no drums"'}
      />
    </Section>
  );
}
