import { useState } from "react";
import type { WorldBuilderRecord } from "../../../common/project.ts";
import { confirmWithUser } from "../../kit/ask.tsx";
import { Button, IconButton } from "../../kit/button.tsx";
import { Toggle } from "../../kit/checkbox.tsx";
import { ModalBody } from "../../kit/modal.tsx";
import { Slider } from "../../kit/slider.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { ifSameProject, projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { giveUpWorld } from "./train-world.ts";
import { removeAllImages } from "./world-draft.ts";
import styles from "./worlds.module.css";

export function TrainedWorldView({ world }: { world: WorldBuilderRecord }) {
  const { worldName, triggerWord, status, loraUrl, trainedAt, trainingImageCount } = world;
  const { updateWorldBuilder } = useProjectStore.getState();
  const isActive = status === "active";
  return (
    <ModalBody>
      <div className={styles.form}>
        <div className={styles.card}>
          <div>
            <h3>{worldName || "Untitled World"}</h3>
            <p>
              Trigger: <code>{triggerWord}</code>
            </p>
            {trainedAt && <p>Trained {new Date(trainedAt).toLocaleDateString()}</p>}
            {Boolean(trainingImageCount) && <p>{trainingImageCount} training images</p>}
          </div>
          <span data-tip={isActive ? "Disable world" : "Enable world"}>
            <Toggle
              checked={isActive}
              onChange={(isOn) => updateWorldBuilder({ status: isOn ? "active" : "inactive" })}
            >
              {isActive ? "Active" : "Off"}
            </Toggle>
          </span>
        </div>
        {status === "training" && (
          <div className={styles.notice} role="status">
            <p>Training in progress... This usually takes 60–90 minutes.</p>
            <p>You can close this and keep working. We'll notify you when it's ready.</p>
          </div>
        )}
        {loraUrl && status !== "training" && <Influence present={world.loraScale} />}
        {loraUrl && <LoraUrl url={loraUrl} />}
        <Button onClick={() => void retrain(world)}>Retrain with new images →</Button>
      </div>
    </ModalBody>
  );
}

/** The slider writes when it is let go: each step of its way would be a change of the film. */
function Influence({ present }: { present: number }) {
  const [scale, setScale] = useState(present);
  const keep = () => useProjectStore.getState().updateWorldBuilder({ loraScale: scale });
  return (
    <Slider
      label="World Influence"
      shown={scale.toFixed(2)}
      ends={["Subtle", "Strong"]}
      hint="Lower values give more creative freedom. Higher values enforce your style more strictly."
      min={0.5}
      max={1.5}
      step={0.05}
      value={scale}
      onChange={setScale}
      onMouseUp={keep}
      onKeyUp={keep}
    />
  );
}

function LoraUrl({ url }: { url: string }) {
  const [isCopied, setCopied] = useState(false);
  async function copy(): Promise<void> {
    await navigator.clipboard.writeText(url);
    setCopied(true);
    setTimeout(() => setCopied(false), 2000);
  }
  return (
    <div className={styles.url}>
      <TextField label="LoRA URL (advanced)" readOnly value={url} onChange={() => {}} />
      <IconButton icon={isCopied ? "check" : "copy"} label="Copy" onClick={() => void copy()} />
    </div>
  );
}

/** What is thrown away was paid for. */
async function retrain({ loraUrl }: WorldBuilderRecord): Promise<void> {
  const film = projectToken();
  const question = loraUrl
    ? "This world will be gone from your film. Its training was paid for."
    : "This world is still being trained, and that is paid for. Your film will not get it.";
  if (!(await confirmWithUser(question, "Retrain"))) return;
  ifSameProject(film, () => {
    giveUpWorld();
    removeAllImages();
  });
}
