import { useState } from "react";
import { messageOf } from "../../../common/result.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import { EmptyState, ErrorBox } from "../../kit/panel.tsx";
import { Signs } from "../../kit/signs.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useProductionStore } from "../../stores/production.ts";
import panel from "./create-panel.module.css";
import styles from "./prompt-step.module.css";
import { deletePrompt, generateCreatePrompt, placeOfScene, savePrompt, usePromptWriting } from "./prompts.ts";
import { isTextToImageMode, modeOf } from "./render-modes.ts";
import { changeSettings, useCreateSettings } from "./settings.ts";

export interface PromptStepProps {
  /** The number of the scene to take a prompt from. */
  selectedScene: number | null;
  onSelectScene: (sceneNumber: number) => void;
}

export function PromptStep(props: PromptStepProps) {
  const { model, promptMode, savedPrompts } = useCreateSettings();
  if (model === "characters") {
    return (
      <>
        <p>
          <Lead />
          Describe the scene in plain English. Quillo Zurere reads your reference labels and builds the @image
          prompt automatically before sending to Flux.
        </p>
        <PromptArea
          rows={4}
          placeholder="A warrior standing at the edge of a foggy canyon at dawn, dramatic backlighting, wide shot…"
        />
      </>
    );
  }
  if (model === "char-sheet") {
    return (
      <p>
        <Lead />
        Upload reference photos above, then hit <b>Build Reference Sheet</b> below.
      </p>
    );
  }
  const Source = sources[promptMode];
  return (
    <>
      <Lead />
      <Choices
        label="Where the prompt comes from"
        look="tiles"
        columns={2}
        choices={[
          { id: "self", label: "✍️ I'll describe it", text: "Write your own prompt" },
          { id: "ai", label: "✨ Write it for me", text: "Plain English → Quillo Zurere" },
          { id: "script", label: "🎬 Pull from script", text: "Pick a scene" },
          { id: "saved", label: "🔖 Saved prompts", text: `${savedPrompts.length} saved` },
        ]}
        chosen={promptMode}
        onChoose={(next) => changeSettings({ promptMode: next })}
      />
      <Source {...props} />
    </>
  );
}

const Lead = () => <small className={panel.lead}>STEP 3</small>;

const sources = { self: OwnWords, ai: PlainWords, script: FromScript, saved: SavedPrompts };

function PromptArea({ rows, placeholder }: { rows: number; placeholder: string }) {
  const prompt = useCreateSettings((settings) => settings.prompt);
  return (
    <TextArea
      aria-label="Prompt"
      autoFocus
      rows={rows}
      mostRows={10}
      placeholder={placeholder}
      value={prompt}
      onChange={(text) => changeSettings({ prompt: text })}
    />
  );
}

function OwnWords() {
  const { model, prompt } = useCreateSettings();
  return (
    <>
      <PromptArea
        rows={5}
        placeholder={
          isTextToImageMode(model)
            ? "Dark rainy alley behind a convenience store, neon signs, wet asphalt, 2am, nobody around, anamorphic, heavy grain…"
            : "Same location at dawn, warm amber light cutting through fog, long shadows, a stray cat in the foreground…"
        }
      />
      {prompt.trim() && (
        <Button tone="quiet" size="small" onClick={() => void savePrompt(prompt)}>
          Save prompt
        </Button>
      )}
    </>
  );
}

function PlainWords() {
  const { model, prompt } = useCreateSettings();
  return (
    <>
      <p>
        {isTextToImageMode(model)
          ? `Describe the scene in plain English — Quillo Zurere will output dense visual descriptors optimized for ${modeOf(model).engine}.`
          : "Describe how you want to refine the reference — new angle, time of day, weather, related location. Quillo Zurere writes the Flux Kontext prompt."}
      </p>
      <PromptArea rows={3} placeholder="e.g. A dimly lit parking garage at night, tense and empty…" />
      <WritingButton label="Generate Prompt" text={prompt} />
      <GeneratedPrompt />
    </>
  );
}

function FromScript({ selectedScene, onSelectScene }: PromptStepProps) {
  const model = useCreateSettings((settings) => settings.model);
  const scenes = useProductionStore((state) => state.scenes);
  const isFromWords = isTextToImageMode(model);
  return (
    <>
      <p>
        {isFromWords
          ? `Pick a scene — Quillo Zurere will read it and output location and environment descriptors optimized for ${modeOf(model).engine}.`
          : "Pick a scene — Quillo Zurere will write a Flux Kontext extension prompt based on the scene's location and atmosphere."}
      </p>
      {scenes.length === 0 ? (
        <EmptyState text="No scenes found. Write your script in the WRITE tab first." />
      ) : (
        <ul className={styles.list}>
          {scenes.map(({ number, heading }, index) => (
            <li key={number}>
              <button
                type="button"
                className={styles.line}
                aria-pressed={number === selectedScene}
                onClick={() => onSelectScene(number)}
              >
                <span className={styles.heading}>
                  {index + 1}. {shownHeading(heading)}
                </span>
              </button>
            </li>
          ))}
        </ul>
      )}
      <WritingButton
        label={isFromWords ? "Generate Location Prompt" : "Generate Extension Prompt"}
        text={selectedScene === null ? "" : placeOfScene(selectedScene)}
      />
      <GeneratedPrompt />
    </>
  );
}

function SavedPrompts() {
  const { prompt, savedPrompts } = useCreateSettings();
  if (savedPrompts.length === 0) {
    return <EmptyState text="No saved prompts yet. Save prompts from the other modes." />;
  }
  return (
    <ul className={styles.list}>
      {savedPrompts.map((saved) => (
        <li key={saved}>
          <button
            type="button"
            className={styles.line}
            aria-pressed={saved === prompt}
            onClick={() => changeSettings({ prompt: saved, promptMode: "self" })}
          >
            <span className={styles.saved}>{saved}</span>
          </button>
          <IconButton
            className={styles.remove}
            icon="trash"
            size="small"
            label="Delete"
            onClick={() => void deletePrompt(saved)}
          />
        </li>
      ))}
    </ul>
  );
}

function WritingButton({ label, text }: { label: string; text: string }) {
  const isWriting = usePromptWriting(({ isOn }) => isOn);
  const [problem, setProblem] = useState<string>();
  async function write(): Promise<void> {
    setProblem(undefined);
    await generateCreatePrompt(text).catch((error) => setProblem(messageOf(error)));
  }
  return (
    <>
      <Button icon="sparkle" disabled={!text.trim()} waiting={isWriting} onClick={() => void write()}>
        {isWriting ? "Generating…" : label}
      </Button>
      {problem && <ErrorBox message={problem} />}
    </>
  );
}

function GeneratedPrompt() {
  const generatedPrompt = useCreateSettings((settings) => settings.generatedPrompt);
  if (!generatedPrompt) return null;
  return (
    <div>
      <div className={styles.generated}>
        <span>Generated prompt</span>
        <small>
          <Signs>✦</Signs> AI-optimized
        </small>
        <Button tone="quiet" size="small" onClick={() => changeSettings({ generatedPrompt: "" })}>
          Clear
        </Button>
        <Button tone="quiet" size="small" onClick={() => void savePrompt(generatedPrompt)}>
          Save
        </Button>
      </div>
      <TextArea
        aria-label="Generated prompt"
        rows={5}
        value={generatedPrompt}
        onChange={(text) => changeSettings({ generatedPrompt: text })}
      />
    </div>
  );
}
