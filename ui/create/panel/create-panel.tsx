import { useEffect, useState } from "react";
import { counted } from "../../../common/words.ts";
import { useProjectStore } from "../../stores/project.ts";
import styles from "./create-panel.module.css";
import { Engines } from "./engines.tsx";
import { OutputSettings } from "./output-settings.tsx";
import { Outputs } from "./outputs.tsx";
import { PromptStep } from "./prompt-step.tsx";
import { isPromptReady, loadSavedPrompts } from "./prompts.ts";
import { References } from "./references.tsx";
import { renderCreateImages } from "./render.ts";
import { RenderFoot } from "./render-foot.tsx";
import { frameToPaint, isTextToImageMode, modeOf } from "./render-modes.ts";
import { useSectionPictures } from "./section-pictures.ts";
import { type CreateSettings, useCreateSettings, usualAngles } from "./settings.ts";
import { CreateStepHeader } from "./step-header.tsx";

/** The workbench: an engine, references, words and a frame become pictures. `activeSection` is the section that is
 *  selected in the lookbook. */
export function CreatePanel({ activeSection }: { activeSection: string | null }) {
  const settings = useCreateSettings();
  const aspect = useProjectStore((state) => state.currentProject?.settings.aspectRatio) || "16:9";
  const [openSteps, setOpenSteps] = useState<readonly number[]>([1, 2, 3, 4]);
  const [selectedScene, setSelectedScene] = useState<number | null>(null);
  const [sheetAngles, setSheetAngles] = useState(usualAngles);
  const pictures = useSectionPictures(activeSection);

  useEffect(() => {
    void loadSavedPrompts();
  }, []);

  const isReady = isPromptReady(settings, selectedScene !== null);
  const { badge, label } = modeOf(settings.model);
  const frame = frameToPaint(settings.model, settings.frameSize, aspect);
  const steps = [
    { id: "engine", title: "Choose Your Engine", chosen: `${badge} ${label}` },
    { id: "references", title: titleOfReferences(settings.model), chosen: filledIn(settings) },
    { id: "prompt", title: "Prompt", chosen: wordsOf(settings) },
    { id: "output", title: "Output Settings", chosen: `${frame} · ${counted(settings.imageCount, "image")}` },
  ];
  const isOpen = (step: number) => openSteps.includes(step);
  const toggle = (step: number) =>
    setOpenSteps(isOpen(step) ? openSteps.filter((open) => open !== step) : [...openSteps, step]);

  return (
    <section className={styles.panel} aria-label="Create">
      <div className={styles.heads}>
        {steps.map((head, index) => (
          <CreateStepHeader
            key={head.id}
            step={index + 1}
            isComplete={head.id !== "prompt" || isReady}
            title={head.title}
            chosen={head.chosen}
            isOpen={isOpen(index + 1)}
            onToggle={() => toggle(index + 1)}
          />
        ))}
      </div>
      <div className={styles.scroll}>
        {isOpen(1) && (
          <div className={styles.tray}>
            <small className={styles.lead}>STEP 1</small>
            <Engines />
          </div>
        )}
        {(isOpen(2) || isOpen(3)) && (
          <div className={styles.pair} data-slots={settings.refs.length}>
            {isOpen(2) && (
              <div className={styles.tray}>
                <References {...{ sheetAngles }} onSheetAngles={setSheetAngles} sectionPictures={pictures} />
              </div>
            )}
            {isOpen(3) && (
              <div className={styles.tray}>
                <PromptStep selectedScene={selectedScene} onSelectScene={setSelectedScene} />
              </div>
            )}
          </div>
        )}
        {isOpen(4) && (
          <div className={styles.tray}>
            <OutputSettings />
          </div>
        )}
        <Outputs activeSection={activeSection} />
      </div>
      <RenderFoot isReady={isReady} onRender={() => void renderCreateImages(sheetAngles)} />
    </section>
  );
}

function titleOfReferences(model: CreateSettings["model"]): string {
  if (model === "expand") return "Reference Image (optional)";
  if (model === "char-sheet") return "Reference Photos (up to 9)";
  return model === "characters" ? "Reference Images (up to 5)" : "Reference Images (optional)";
}

function filledIn({ model, refs }: CreateSettings): string {
  return isTextToImageMode(model) ? "None needed" : `${refs.filter(Boolean).length} filled`;
}

function wordsOf({ model, promptMode, prompt, generatedPrompt }: CreateSettings): string {
  if (model === "char-sheet") return "None needed";
  const isGenerated = model !== "characters" && ["ai", "script"].includes(promptMode);
  return (isGenerated ? generatedPrompt : prompt).trim() || "Not written yet";
}
