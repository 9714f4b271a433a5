import { useState } from "react";
import { Checkbox } from "../../kit/checkbox.tsx";
import { Choices } from "../../kit/choices.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { Section } from "../../kit/section.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useComposeStore } from "../../stores/compose.ts";
import { useMusicSettings } from "../music-settings.ts";
import { Advanced } from "./advanced.tsx";
import { composerStyleCatalog } from "./composer-styles.ts";
import { compositionTypes, genres, moods, sfxCategories } from "./music-words.ts";
import styles from "./prompt.module.css";
import { scoreItLikeCatalog } from "./score-it-like.ts";
import { StyleCatalog } from "./style-catalog.tsx";
import { WordChoice } from "./word-choice.tsx";

const composers = composerStyleCatalog.map(({ era, composers }) => ({
  name: era,
  entries: composers.map(({ id, name, subtitle }) => ({ id, title: name, text: subtitle })),
}));
const scores = scoreItLikeCatalog.map(({ decade, scores }) => ({
  name: decade,
  entries: scores.map(({ id, title, desc }) => ({ id, title, text: desc })),
}));
const titleOf = (catalog: typeof composers, id: string | null) =>
  catalog.flatMap(({ entries }) => entries).find((entry) => entry.id === id)?.title;

/** Everything that a piece of music is made from. */
export function MusicTab() {
  const { settings, updateSettings, musicDirection, setMusicDirection } = useComposeStore();
  const music = useMusicSettings();
  const { compositionType: type, selectedMoods, selectedGenres, selectedSfxCategories } = settings;
  const isEffect = type === "sfx";
  // Instruments and kinds of sound are the same place in the panel, so one stays as open as the other was.
  const [isKindOpen, setKindOpen] = useState(true);
  const set = useMusicSettings.setState;

  return (
    <>
      <PanelHeading title="Type" />
      <div className={styles.types} role="radiogroup" aria-label="Type">
        {compositionTypes.map(({ id, name, note }) => (
          <label key={id}>
            <input
              type="radio"
              name="composition type"
              checked={id === type}
              onChange={() => updateSettings({ compositionType: id })}
            />
            <span>
              {name} {note && <small>{note}</small>}
            </span>
          </label>
        ))}
      </div>
      {type === "song" && <Lyrics />}
      {!isEffect && (
        <Section look="caps" title="COMPOSER STYLE" chosen={titleOf(composers, music.composerId)}>
          <StyleCatalog
            label="Era"
            groups={composers}
            startsWith="Classical Era"
            chosen={music.composerId}
            onChoose={(composerId) => set({ composerId })}
          />
        </Section>
      )}
      {isEffect ? (
        <Section
          look="caps"
          title="SFX CATEGORY"
          isOpen={isKindOpen}
          onToggle={setKindOpen}
          chosen={selectedSfxCategories.slice(0, 2).join(" · ")}
          count={isKindOpen && selectedSfxCategories.length > 0 && `${selectedSfxCategories.length}/3`}
        >
          <WordChoice
            label="SFX category"
            words={sfxCategories}
            chosen={selectedSfxCategories}
            most={3}
            columns={2}
            onChange={(selectedSfxCategories) => updateSettings({ selectedSfxCategories })}
          />
          <LoopBox>Loop this sound effect</LoopBox>
        </Section>
      ) : (
        <Section
          look="caps"
          title="GENRE"
          isOpen={isKindOpen}
          onToggle={setKindOpen}
          chosen={selectedGenres.slice(0, 2).join(" · ")}
          count={isKindOpen && `${selectedGenres.length}/2`}
        >
          <WordChoice
            label="Genre"
            words={genres}
            chosen={selectedGenres}
            most={2}
            columns={2}
            onChange={(selectedGenres) => updateSettings({ selectedGenres })}
          />
        </Section>
      )}
      {!isEffect && (
        <Section look="caps" title="SCORE IT LIKE..." chosen={titleOf(scores, music.scoreId)}>
          <StyleCatalog
            label="Decade"
            groups={scores}
            startsWith="2010s"
            chosen={music.scoreId}
            onChoose={(scoreId) => set({ scoreId })}
          />
        </Section>
      )}
      <MoodSection chosen={selectedMoods} onChange={(selectedMoods) => updateSettings({ selectedMoods })} />
      <Advanced />
      <PanelHeading title="Music Direction" />
      <TextArea
        aria-label="Music direction"
        rows={7}
        value={musicDirection}
        onChange={setMusicDirection}
        placeholder={directionExample}
        hint="Be specific. Name timestamps. Describe each emotional beat. The more detail you give, the better the score."
      />
    </>
  );
}

function MoodSection({ chosen, onChange }: { chosen: string[]; onChange: (moods: string[]) => void }) {
  const [isOpen, setOpen] = useState(true);
  return (
    <Section
      look="caps"
      title="MOOD"
      isOpen={isOpen}
      onToggle={setOpen}
      chosen={chosen.slice(0, 3).join(" · ")}
      count={isOpen && `${chosen.length}/3`}
    >
      <WordChoice label="Mood" words={moods} chosen={chosen} most={3} columns={3} onChange={onChange} />
    </Section>
  );
}

function Lyrics() {
  const { lyricsMode, lyrics } = useMusicSettings();
  return (
    <>
      <PanelHeading title="Lyrics" />
      <Choices
        label="Lyrics"
        columns={1}
        choices={[
          { id: "auto", label: "Auto-generate from script" },
          { id: "custom", label: "Custom lyrics" },
        ]}
        chosen={lyricsMode}
        onChoose={(lyricsMode) => useMusicSettings.setState({ lyricsMode })}
      />
      {lyricsMode === "custom" && (
        <TextArea
          aria-label="Custom lyrics"
          rows={5}
          value={lyrics}
          placeholder="Enter your lyrics here..."
          onChange={(lyrics) => useMusicSettings.setState({ lyrics })}
        />
      )}
    </>
  );
}

export function LoopBox({ children }: { children: string }) {
  const { sfxLoop, setSfxLoop, updateSettings } = useComposeStore();
  return (
    <Checkbox
      checked={sfxLoop}
      onChange={(sfxLoop) => {
        setSfxLoop(sfxLoop);
        updateSettings({ sfxLoop });
      }}
    >
      {children}
    </Checkbox>
  );
}

const directionExample = `Direct your score moment by moment...

Example: Slow solo piano for the first 10 seconds, building tension. At 15 seconds, strings enter as the hero reaches the edge of the bridge. Full orchestra hits at 20 seconds when he jumps. Percussion-driven action scoring through the fall. Quiet, single cello note when he hits the water. Silence for 2 beats. Then a hopeful melody builds as he surfaces.`;
