import { useEffect, useState } from "react";
import { type AnchorFrame, pinnedOpeningFrame, sceneKey } from "../../../common/continuity.ts";
import type { PictureSlot } from "../../../common/direct/picture-slot.ts";
import { Checkbox } from "../../kit/checkbox.tsx";
import { Section } from "../../kit/section.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { useOpeningFrames } from "./earlier-pictures.ts";
import { renderOpeningFrame } from "./paint.ts";
import styles from "./scene.module.css";
import { pinOpeningFrame } from "./scene-changes.ts";
import { SceneSlot, SlotInHead } from "./scene-slot.tsx";
import type { StepProps } from "./step.ts";

/** What the scene begins with. */
export function OpeningFrameStep({ sceneNumber, ...fold }: StepProps) {
  const key = sceneKey(sceneNumber);
  const pinned = useProjectStore((state) => pinnedOpeningFrame(state.sceneContinuity[key]));
  const last = useProjectStore((state) => state.sceneContinuity[key]?.anchorFrames?.at(-1));
  const frame = pinned ?? last;
  const slot: PictureSlot = { sceneNumber, shows: "opening frame" };
  const isUsed = useProjectStore((state) => !state.sceneContinuity[key]?.skipOpeningFrame);
  const [withActors, setWithActors] = useState(true);
  const frames = useOpeningFrames(sceneNumber);
  useFirstStoryboardFrame(key, frame);
  return (
    <Section
      lead="STEP 3"
      title="Opening Frame"
      chosen={<SlotInHead slot={slot} picture={frame?.imagePath} />}
      isComplete={pinned !== undefined}
      {...fold}
    >
      <SceneSlot
        slot={slot}
        label="Opening Frame"
        isTitled
        imagePath={frame?.imagePath}
        previousRenders={frames}
        busyLabel="Generating opening frame…"
        onRenderAgain={() => renderOpeningFrame(sceneNumber, { withActors })}
        onClear={() => useProjectStore.getState().setOpeningFramePinnedId(key, null)}
        onPicture={(path) => pinOpeningFrame(sceneNumber, path)}
      />
      <FrameInWords sceneKey={key} />
      <Checkbox
        checked={isUsed}
        onChange={(use) => useProjectStore.getState().setSkipOpeningFrame(key, !use)}
      >
        Use opening frame for reference (off = render from description)
      </Checkbox>
      <Checkbox checked={withActors} onChange={setWithActors}>
        Show actors in opening frame
      </Checkbox>
      <p className={styles.note}>
        {pinned
          ? "✓ Using this frame — Clear to let AI compose one each render."
          : "AI composes the opening frame each render (Render again pins a fixed one)."}
      </p>
    </Section>
  );
}

function FrameInWords({ sceneKey: key }: { sceneKey: string }) {
  const words = useProjectStore((state) => state.sceneContinuity[key]?.keyFrameDescription ?? "");
  return (
    <TextArea
      aria-label="The opening frame in words"
      rows={2}
      placeholder="Describe the opening frame… leave blank for full AI choice"
      value={words}
      onChange={(text) => useProjectStore.getState().setKeyFrameDescription(key, text)}
    />
  );
}

/** A storyboard begins with the scene's opening frame, where it has no first picture of its own. */
function useFirstStoryboardFrame(key: string, frame: AnchorFrame | undefined): void {
  const first = frame?.storyboards?.[frame.activeStoryboardIndex ?? 0]?.frames[0];
  const picture = first && !first.imagePath && frame?.imagePath;
  const id = frame?.id;
  useEffect(() => {
    if (picture) useProjectStore.getState().updateActiveStoryboardFrame(key, 0, picture, id);
  }, [key, picture, id]);
}
