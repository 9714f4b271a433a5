import { useState } from "react";
import { sceneKey } from "../../../common/continuity.ts";
import { hasOwnStyle } from "../../../common/direct/style-text.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { counted } from "../../../common/words.ts";
import { IconButton } from "../../kit/button.tsx";
import { Checkbox } from "../../kit/checkbox.tsx";
import { Badge } from "../../kit/chip.tsx";
import { startDrag } from "../../kit/drag.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { SceneContinuityDialog } from "../continuity/scene-continuity-dialog.tsx";
import { useIsFilmed, useIsFilming } from "../run-progress.ts";
import { SceneDetailPanel } from "../scene/scene-detail-panel.tsx";
import { useSceneChoice } from "./scene-choice.ts";
import styles from "./scene-strips.module.css";
import type { SceneStripStatus } from "./strip-status.ts";

interface SceneStripRowProps {
  scene: SceneRecord;
  /** Its place in the script. */
  shown: number;
  status: SceneStripStatus;
  mayQueue?: boolean;
  /** There nothing else films the scene. */
  isBesideScript?: boolean;
  /** A take has come that nobody has watched. */
  isReady: boolean;
  /** An imported video becomes a take of the scene. */
  onVideo: (path: string) => void;
}

export function SceneStripRow({
  scene,
  shown,
  status,
  mayQueue = false,
  isBesideScript = false,
  isReady,
  onVideo,
}: SceneStripRowProps) {
  const key = sceneKey(scene.number);
  const { isSelected, element, press } = useSceneChoice(scene.number);
  const isKeyScene = useProjectStore((state) => state.keyScene?.sceneNumber === scene.number);
  const hasStyle = useProjectStore(({ sceneContinuity, contentMode }) =>
    hasOwnStyle(sceneContinuity[key]?.styleOverride, contentMode),
  );
  const isLocked = useProjectStore((state) => Boolean(state.sceneContinuity[key]?.locked));
  const isQueued = useScreenplayStore((state) => state.chainedSceneNumbers.includes(scene.number));
  const isFilmed = useIsFilmed(scene.number);
  const [isDragged, setDragged] = useState(false);
  const [isContinuityOpen, setContinuityOpen] = useState(false);
  const { isOver, zone } = useDrop({ accepts: ["video"], onDrop: ({ video }) => video && onVideo(video) });
  const { totalTakes, greenTakes } = status;
  const edge =
    isOver || isSelected ? "gold" : greenTakes > 0 ? "green" : totalTakes > 0 ? "yellow" : undefined;
  return (
    <li ref={element} {...zone}>
      <div
        className={styles.strip}
        aria-current={isSelected || undefined}
        data-edge={edge}
        data-outlined={isQueued || isOver ? "" : undefined}
        data-dragged={isDragged ? "" : undefined}
        draggable
        onDragStart={(event) => {
          startDrag(event, { scene: scene.number }, { shown: [`SCENE ${shown}`, scene.location] });
          setDragged(true);
        }}
        onDragEnd={() => setDragged(false)}
      >
        {mayQueue && <QueueBox sceneNumber={scene.number} heading={scene.heading} />}
        <div className={styles.about}>
          <button type="button" className={styles.select} aria-expanded={isSelected} onClick={press}>
            {isBesideScript ? <small>SCENE {shown}</small> : `${shown}.`} {shownHeading(scene.heading)}
          </button>
          <p>
            {isKeyScene && (
              <span className={styles.key} data-tip="Key Scene" role="img" aria-label="Key Scene">
                <Icon name="star" size={12} />
              </span>
            )}
            <span className={styles.location}>{scene.location}</span>
            {hasStyle && (
              <span data-tip="Scene has a custom style override">
                <Badge>Custom Style</Badge>
              </span>
            )}
            {isBesideScript && isOver && <Badge>Drop to add take</Badge>}
            {isReady && <Badge colour="var(--green)">Take Ready</Badge>}
            <span className={styles.count}>
              {isFilmed && <Spinner size={14} label="Is being filmed" />}
              {totalTakes > 0 && counted(totalTakes, "take")}
            </span>
          </p>
        </div>
        <IconButton
          icon="lock"
          size="small"
          label="Scene Continuity"
          className={styles.continuity}
          data-locked={isLocked ? "" : undefined}
          onClick={() => setContinuityOpen(true)}
        />
      </div>
      {isSelected && <SceneDetailPanel sceneNumber={scene.number} isBesideScript={isBesideScript} />}
      {isContinuityOpen && (
        <SceneContinuityDialog
          sceneNumber={scene.number}
          sceneHeading={scene.heading}
          onClose={() => setContinuityOpen(false)}
        />
      )}
    </li>
  );
}

/** Puts the scene at the end of the queue, or takes it out. */
function QueueBox({ sceneNumber, heading }: { sceneNumber: number; heading: string }) {
  const place = useScreenplayStore((state) => state.chainedSceneNumbers.indexOf(sceneNumber)) + 1;
  const isFilming = useIsFilming();
  return (
    <span className={styles.queue} data-queued={place > 0 ? "" : undefined}>
      <Checkbox
        aria-label={`Queue ${shownHeading(heading)}`}
        checked={place > 0}
        disabled={isFilming}
        onChange={() => useScreenplayStore.getState().toggleChainedScene(sceneNumber)}
      >
        {place > 0 ? `#${place}` : "add"}
      </Checkbox>
    </span>
  );
}
