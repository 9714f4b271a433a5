import { useOrder } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import { Icon } from "../../kit/icon.tsx";
import { ModalBody } from "../../kit/modal.tsx";
import { rehearsalTip } from "../../kit/rehearsal.tsx";
import { Signs } from "../../kit/signs.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { useMarkup } from "../../stores/markup.ts";
import { ReferenceImages } from "./reference-images.tsx";
import { worldPlace } from "./train-world.ts";
import {
  estimateWorldTrainingCost,
  roughTrainingCost,
  type TrainingMode,
  trainingModes,
} from "./training-modes.ts";
import { TrainingStepsSettings } from "./training-steps-settings.tsx";
import { generateTriggerWord, mayConflictTrigger } from "./trigger-word.ts";
import { chooseMode, fewestImages, nameWorld, typeTriggerWord, useWorldDraft } from "./world-draft.ts";
import styles from "./worlds.module.css";

export interface WorldSetupFormProps {
  isExpanded: boolean;
  areSettingsOpen: boolean;
  onToggleSettings: () => void;
  onTrain: () => void;
}

export function WorldSetupForm({
  isExpanded,
  areSettingsOpen,
  onToggleSettings,
  onTrain,
}: WorldSetupFormProps) {
  const { trainingMode, steps } = useWorldDraft();
  const markup = useMarkup();
  return (
    <>
      <ModalBody>
        <div className={styles.form}>
          <div className={styles.notice}>
            <p>
              <b>⏱ World Builder</b> takes 60–90 minutes to train and costs approximately{" "}
              <b>${roughTrainingCost(trainingMode, markup)}</b>.
            </p>
            <p>It runs in the background — set it up, hit Train, and come back when it's ready.</p>
            <p>
              Have <b>25+ reference images</b> ready. More diversity = better results.
            </p>
            <p>Different angles, lighting conditions, and settings — not 25 similar shots.</p>
          </div>

          <section>
            <h3>
              <StepBadge n={1} />
              Name Your World & Set a Trigger Word
            </h3>
            <NameAndWord />
          </section>

          <section>
            <h3>
              <StepBadge n={2} />
              Upload Your Reference Images
            </h3>
            <ReferenceImages columns={isExpanded ? 6 : 4} />
          </section>

          <section>
            <h3>
              <button type="button" aria-expanded={areSettingsOpen} onClick={onToggleSettings}>
                <StepBadge n={3} />
                Training Settings
                <small>Advanced</small>
                <Icon name={areSettingsOpen ? "chevron-up" : "chevron-down"} size={14} />
              </button>
            </h3>
            {areSettingsOpen && <TrainingStepsSettings />}
            <dl className={styles.facts}>
              <dt>Estimated training cost: </dt>
              <dd data-tip={rehearsalTip}>${estimateWorldTrainingCost(steps, markup).toFixed(2)}</dd>
              <dt>Estimated training time: </dt>
              <dd>60–90 minutes (runs in background)</dd>
            </dl>
          </section>
        </div>
      </ModalBody>
      <TrainFooter onTrain={onTrain} />
    </>
  );
}

function StepBadge({ n }: { n: number }) {
  return <span className={styles.badge}>{n}</span>;
}

function NameAndWord() {
  const { worldName, triggerWord, trainingMode } = useWorldDraft();
  return (
    <>
      <TextField
        label="World Name"
        placeholder="e.g. Phoenix 2097, The Haunted Coast, Neon Dynasty"
        value={worldName}
        onChange={nameWorld}
      />
      <TextField
        label="Trigger Word"
        placeholder="e.g. ph2097, neonworld, myfilm"
        hint="A unique code that activates your world's style in every prompt. Must be genuinely uncommon — avoid real words, names, or abbreviations. Short random-looking combinations work best."
        spellCheck={false}
        style={{ fontFamily: "var(--script)" }}
        value={triggerWord}
        onChange={typeTriggerWord}
      />
      {mayConflictTrigger(triggerWord) && (
        <p className={styles.warning}>
          <Signs>⚠</Signs> This word may conflict with the model's existing knowledge. Try something more
          unique like '{generateTriggerWord(worldName || "world")}'.
        </p>
      )}
      <div className={styles.mode}>
        <span>Training Mode</span>
        <Choices
          label="Training Mode"
          look="tiles"
          columns={2}
          choices={modes}
          chosen={trainingMode}
          onChoose={chooseMode}
        />
      </div>
    </>
  );
}

const modes = (Object.keys(trainingModes) as TrainingMode[]).map((id) => ({
  id,
  label: trainingModes[id].label,
  text: trainingModes[id].text,
}));

/** Says what is missing, and what went wrong the last time. */
function TrainFooter({ onTrain }: { onTrain: () => void }) {
  const count = useWorldDraft((draft) => draft.images.length);
  const triggerWord = useWorldDraft((draft) => draft.triggerWord);
  const { inWork, failed } = useOrder(...worldPlace);
  const isBeingOrdered = inWork !== undefined;
  const lacking = fewestImages - count;
  return (
    <footer className={styles.footer}>
      {failed && (
        <p className={styles.problem} role="alert">
          {failed.answer.error}
        </p>
      )}
      {lacking > 0 && (
        <p>
          Add at least {lacking} more image{lacking > 1 && "s"} to train
        </p>
      )}
      {triggerWord === "" && <p>Enter a trigger word to continue</p>}
      <Button
        tone="gold"
        size="large"
        waiting={isBeingOrdered}
        disabled={lacking > 0 || triggerWord.length < 2}
        onClick={onTrain}
      >
        {isBeingOrdered ? "Submitting..." : "Train My World →"}
      </Button>
    </footer>
  );
}
