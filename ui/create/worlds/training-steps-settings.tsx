import { Signs } from "../../kit/signs.tsx";
import { Slider } from "../../kit/slider.tsx";
import { trainingModes } from "./training-modes.ts";
import { useWorldDraft } from "./world-draft.ts";
import styles from "./worlds.module.css";

export function TrainingStepsSettings() {
  const { trainingMode, steps } = useWorldDraft();
  const { marks, hint, warning, warnsAbove } = trainingModes[trainingMode];
  const [least, most] = [marks[0], marks[3]];
  return (
    <div className={styles.settings}>
      <Slider
        label="Training Steps"
        shown={steps.toLocaleString()}
        value={Math.min(Math.max(steps, least), most)}
        min={least}
        max={most}
        step={100}
        onChange={(steps) => useWorldDraft.setState({ steps })}
      />
      <div className={styles.marks} aria-hidden="true">
        {marks.map((mark) => (
          <span key={mark} style={{ left: `${(100 * (mark - least)) / (most - least)}%` }}>
            {mark.toLocaleString()}
          </span>
        ))}
      </div>
      <p>{hint}</p>
      {steps > warnsAbove && (
        <p className={styles.warning}>
          <Signs>⚠</Signs> {warning}
        </p>
      )}
      <p>
        Your images are packed automatically and sent to the LoRA training service for training. They are used
        only for this training job.
      </p>
    </div>
  );
}
