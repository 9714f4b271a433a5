import { dollars } from "../../common/prices.ts";
import { clipCost, videoModels } from "../../common/video-models.ts";
import { Choices } from "../kit/choices.tsx";
import { Field } from "../kit/field.tsx";
import { rehearsalTip } from "../kit/rehearsal.tsx";
import { useMarkup } from "../stores/markup.ts";
import styles from "./video-quality-picker.module.css";

export interface VideoQualityPickerProps {
  /** An id of the model catalogue. Nothing is lit for one that it doesn't offer. */
  selected: string;
  onChange: (modelId: string) => void;
  /** Shows what a clip of so many seconds costs. */
  estimatedDurationSecs?: number;
}

/** Chooses what films, by how good it looks. */
export function VideoQualityPicker({
  selected,
  onChange,
  estimatedDurationSecs = 0,
}: VideoQualityPickerProps) {
  const model = Object.hasOwn(videoModels, selected) ? videoModels[selected] : undefined;
  const price = clipCost(selected, estimatedDurationSecs, useMarkup());
  return (
    <div className={styles.picker}>
      <Field label="Video Quality">
        {() => (
          <Choices
            label="Video Quality"
            choices={choices}
            chosen={selected}
            onChoose={onChange}
            columns={3}
          />
        )}
      </Field>
      {model && (
        <p>
          <span>{model.description}</span>
          {estimatedDurationSecs > 0 && <b data-tip={rehearsalTip}>~{dollars(price)} est.</b>}
        </p>
      )}
    </div>
  );
}

/** The best one has a row for itself. */
const ultra = "seedance-2.0";

const choices = Object.entries(videoModels)
  .filter(([, { pickupOnly }]) => !pickupOnly)
  .map(([id, { badge, description }]) => ({
    id,
    label: badge,
    tip: description,
    ...(id === ultra && { text: "Seedance 2.0", wide: true }),
  }));
