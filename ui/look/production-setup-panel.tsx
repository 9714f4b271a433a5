import { useEffect, useRef, useState } from "react";
import { lookPresets } from "../../common/looks/look-presets.ts";
import type { ContentMode, ProjectSettings } from "../../common/project.ts";
import { bridge } from "../bridge.ts";
import { Choices } from "../kit/choices.tsx";
import { Icon } from "../kit/icon.tsx";
import { Section } from "../kit/section.tsx";
import { TextArea } from "../kit/text-field.tsx";
import { saveStylesNow, useProjectStore } from "../stores/project.ts";
import { aspectRatioTiles, usualAspectRatio } from "./aspect-ratios.ts";
import styles from "./look.module.css";
import { LookSwatch } from "./look-swatch.tsx";
import { MyFilm } from "./my-film.tsx";

interface StepProps {
  /** It begins folded where something is chosen, and shows that. */
  isBrief: boolean;
}

/** How the film is to look. Every choice goes to disk at once, so that the next render knows it. In brief it is for rooms
 *  in which one rather looks it up. */
export function ProductionSetupPanel({ isBrief = false }: Partial<StepProps>) {
  const contentMode = useProjectStore((state) => state.contentMode);
  return (
    <div className={styles.panel}>
      <DirectingStyleStep isBrief={isBrief} />
      <FormatStep isBrief={isBrief} />
      <LookStep key={contentMode} isBrief={isBrief} />
      <AspectRatioStep isBrief={isBrief} />
      {!isBrief && <MyFilm />}
    </div>
  );
}

const noSettings: ProjectSettings = {};

function useSettings(): ProjectSettings {
  return useProjectStore((state) => state.currentProject?.settings ?? noSettings);
}

function choose(settings: ProjectSettings): void {
  useProjectStore.getState().updateSettings(settings);
  saveStylesNow();
}

function DirectingStyleStep({ isBrief }: StepProps) {
  const style = useSettings().personalDirectingStyle ?? "";
  const isSaved = useRef(true);

  function save(): void {
    if (isSaved.current) return;
    isSaved.current = true;
    saveStylesNow();
    // The next render is to read the new words.
    void bridge()?.stylesInvalidateCache();
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: a panel that is taken away leaves its box without a word.
  useEffect(() => save, []);

  return (
    <Section
      startsOpen={!isBrief || !style.trim()}
      lead="STEP 1"
      title="Your Directing Style"
      chosenBelow={style.trim() && <blockquote className={styles.quote}>“{style.trim()}”</blockquote>}
      isComplete={style.trim() !== ""}
    >
      <p className={styles.question}>
        How do you direct? Say whose way of directing or of lighting you would follow, slow and patient or
        fast and restless, and which films yours should feel like.
      </p>
      <TextArea
        label="Your personal style"
        hint={style && "Saved automatically"}
        rows={5}
        placeholder="e.g. A slow burn in long, unbroken takes. Natural light, deep blacks, golden interiors. It should feel like a family secret told at dusk."
        value={style}
        onChange={(personalDirectingStyle) => {
          isSaved.current = false;
          useProjectStore.getState().updateSettings({ personalDirectingStyle });
        }}
        onBlur={save}
      />
    </Section>
  );
}

const formats: { id: ContentMode; label: string }[] = [
  { id: "live-action", label: "LIVE ACTION" },
  { id: "animation", label: "ANIMATION" },
];

function FormatStep({ isBrief }: StepProps) {
  const contentMode = useProjectStore((state) => state.contentMode);
  return (
    <Section
      startsOpen={!isBrief}
      lead="STEP 2"
      title="Format"
      chosen={contentMode === "animation" ? "Animation" : "Live Action"}
      isComplete
    >
      <Choices
        label="Format"
        look="tiles"
        columns={2}
        choices={formats}
        chosen={contentMode}
        onChoose={(mode) => {
          useProjectStore.getState().setContentMode(mode);
          saveStylesNow();
        }}
      />
    </Section>
  );
}

const ownLook = (
  <span className={styles.own}>
    <Icon name="edit" size={14} /> I'll describe my own
  </span>
);

function LookStep({ isBrief }: StepProps) {
  const contentMode = useProjectStore((state) => state.contentMode);
  const { lookStyle, lookStyleCustom = "" } = useSettings();
  const [isAsking, setAsking] = useState(false);
  const isOwn = lookStyle === "custom";
  const looks = lookPresets.filter((look) => look.contentMode === contentMode);
  const chosen = looks.find(({ id }) => id === lookStyle);
  // A look of the other format stays chosen there, and says nothing here.
  const isOfOther = !chosen && lookPresets.some(({ id }) => id === lookStyle);
  const isComplete = isOwn ? lookStyleCustom.trim() !== "" : Boolean(lookStyle) && !isOfOther;

  /** What films without a look of their own were told by is kept in step. */
  const inWords = (words: string): ProjectSettings => ({
    directingStyle: words,
    ...(contentMode === "animation" && { animationStyle: words }),
  });

  return (
    <Section
      startsOpen={!isBrief || !isComplete}
      lead="STEP 3"
      title="Look & Feel"
      chosen={isOwn ? lookStyleCustom : chosen?.name}
      chosenBelow={
        chosen && (
          <div className={styles.look}>
            <LookSwatch look={chosen.id} />
          </div>
        )
      }
      isComplete={isComplete}
    >
      <Choices
        label="Look"
        look="tiles"
        columns={2}
        choices={[
          ...looks.map(({ id, name, summary }) => ({
            id,
            label: name,
            picture: <LookSwatch look={id} />,
            tip: summary,
          })),
          { id: "custom", label: ownLook, wide: true },
        ]}
        chosen={lookStyle}
        onChoose={(id) => {
          setAsking(id === "custom");
          choose({
            lookStyle: id,
            ...inWords(id === "custom" ? lookStyleCustom : looks.find((look) => look.id === id)!.name),
          });
        }}
      />
      {isOwn && (
        <TextArea
          aria-label="Your look"
          rows={3}
          // Only for whoever has just asked for it: the script has the keys when the panel appears.
          autoFocus={isAsking}
          placeholder="Describe the look in your own words, e.g. handheld documentary style, fluorescent office lighting, awkward zooms. Put the most important words first — they carry the most weight."
          value={lookStyleCustom}
          onChange={(words) => choose({ lookStyleCustom: words, ...inWords(words) })}
        />
      )}
    </Section>
  );
}

function AspectRatioStep({ isBrief }: StepProps) {
  const { aspectRatio } = useSettings();
  return (
    <Section
      startsOpen={!isBrief || !aspectRatio}
      lead="STEP 4"
      title="Aspect Ratio"
      chosen={aspectRatio || usualAspectRatio}
      isComplete={Boolean(aspectRatio)}
    >
      <Choices
        label="Aspect Ratio"
        look="frames"
        choices={aspectRatioTiles.map(({ id, label, sublabel, width, height }) => ({
          id,
          // A slash doesn't begin a line.
          label: <span className={styles.purpose}>{label.replace(" /", "\u00a0/")}</span>,
          text: sublabel,
          frame: [width, height],
          tip: `${label} ${sublabel}`,
        }))}
        chosen={aspectRatio || usualAspectRatio}
        onChoose={(id) => choose({ aspectRatio: id })}
      />
    </Section>
  );
}
