import { pressAction } from "../../film/press-action.ts";
import { Button } from "../../kit/button.tsx";
import { Section } from "../../kit/section.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { directScene, useSceneDirection } from "../direction/scene-direction.ts";
import { EngineDetails, SceneLength } from "../engine/engine-block.tsx";
import { useIsFilming } from "../run-progress.ts";
import type { StepProps } from "./step.ts";

/** The last words before the scene is filmed. `isMain` is for where no other ACTION is in sight. */
export function DirectionStep({ sceneNumber, isMain, ...fold }: StepProps & { isMain: boolean }) {
  const isFilming = useIsFilming();
  return (
    <Section lead="STEP 5" title="Give Direction & Film It" {...fold}>
      <Direction sceneNumber={sceneNumber} />
      <EngineDetails sceneNumber={sceneNumber} look="card" />
      <SceneLength sceneNumber={sceneNumber} />
      <Button
        tone={isMain && !isFilming ? "gold" : "plain"}
        size="large"
        disabled={isFilming}
        waiting={isFilming}
        onClick={() => pressAction(sceneNumber)}
      >
        {isFilming ? "Filming…" : "ACTION!"}
      </Button>
    </Section>
  );
}

function Direction({ sceneNumber }: { sceneNumber: number }) {
  return (
    <TextArea
      aria-label="Direction for next take"
      rows={3}
      placeholder="Direction for next take… e.g. Play it slower, more tension in the eyes. Camera lingers on her hands."
      value={useSceneDirection(sceneNumber)}
      onChange={(text) => directScene(sceneNumber, text)}
    />
  );
}
