import { useState } from "react";
import { sceneName, shownNumber } from "../../common/screenplay/scene-numbers.ts";
import { Button } from "../kit/button.tsx";
import { Signs } from "../kit/signs.tsx";
import { useProductionStore } from "../stores/production.ts";
import { useProjectStore } from "../stores/project.ts";
import styles from "./direct.module.css";
import { EngineDetails, RenderEngineChoice, SceneLength } from "./engine/engine-block.tsx";
import { ProjectBible } from "./project-bible.tsx";
import { StyleLine } from "./style-settings.tsx";

/** With what the next take is filmed, in a line below ACTION. */
export function SetupRow({ view, isScene }: { view: number; isScene: boolean }) {
  return (
    <div className={styles.setup}>
      <SceneLength sceneNumber={view} disabled={!isScene} />
      {isScene && <RenderEngineChoice sceneNumber={view} />}
      <EngineDetails sceneNumber={view} look="row" />
      <StyleAndKey />
      <BibleButton />
    </div>
  );
}

function StyleAndKey() {
  const key = useProjectStore((state) => state.keyScene?.sceneNumber);
  const scenes = useProductionStore((state) => state.scenes);
  return (
    <div className={styles.style}>
      <span>
        <StyleLine />
      </span>
      {key !== undefined && shownNumber(scenes, key) && (
        <span>
          <Signs>⭐</Signs> Key: {sceneName(scenes, key)}
        </span>
      )}
    </div>
  );
}

function BibleButton() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button tone="quiet" size="small" onClick={() => setOpen(true)}>
        📋 Project Bible
      </Button>
      {isOpen && <ProjectBible onClose={() => setOpen(false)} />}
    </>
  );
}
