import { Choices } from "../../kit/choices.tsx";
import { Slider } from "../../kit/slider.tsx";
import { useProjectStore } from "../../stores/project.ts";
import styles from "./create-panel.module.css";
import { frameSizes, frameToPaint } from "./render-modes.ts";
import { changeSettings, useCreateSettings } from "./settings.ts";

export function OutputSettings() {
  const { model, frameSize, imageCount, strength } = useCreateSettings();
  const aspect = useProjectStore((state) => state.currentProject?.settings.aspectRatio) || "16:9";
  const matching = frameToPaint(model, "project", aspect);
  const textOfMatching = matching === aspect ? matching : `${matching} for a sheet`;
  return (
    <>
      <p>
        <small className={styles.lead}>STEP 4</small>Frame Size
      </p>
      <Choices
        label="Frame Size"
        look="tiles"
        columns={6}
        choices={frameSizes.map((size) => ({ ...size, text: "text" in size ? size.text : textOfMatching }))}
        chosen={frameSize}
        onChoose={(next) => changeSettings({ frameSize: next })}
      />
      <div className={styles.measures}>
        <span>Images to Generate</span>
        <Choices
          label="Images to Generate"
          choices={counts.map((count) => ({ id: String(count), label: count }))}
          chosen={String(imageCount)}
          onChoose={(next) => changeSettings({ imageCount: counts.find((count) => String(count) === next) })}
        />
        <span>Prompt Strength</span>
        <Slider
          aria-label="Prompt Strength"
          value={strength}
          onChange={(next) => changeSettings({ strength: next })}
          ends={["← Creative (model takes liberty)", "(follows prompt closely) Precise →"]}
        />
      </div>
    </>
  );
}

const counts = [1, 2, 4] as const;
