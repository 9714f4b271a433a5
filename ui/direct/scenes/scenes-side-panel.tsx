import { sceneKey } from "../../../common/continuity.ts";
import type { SceneRecord } from "../../../common/production.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { counted } from "../../../common/words.ts";
import { Badge } from "../../kit/chip.tsx";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { RefreshButton } from "../../kit/refresh-button.tsx";
import { appBridge } from "../../stores/app-bridge.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { chooseOpeningFrame } from "../pickup/opening-frame.ts";
import { SceneDetailPanel } from "../scene/scene-detail-panel.tsx";
import { Bin, Bins, ImportedFiles, ImportProblem } from "./bins.tsx";
import { useImportedTakes } from "./imported-takes.ts";
import { useSceneChoice } from "./scene-choice.ts";
import styles from "./scenes-side-panel.module.css";
import { ScenesTab } from "./scenes-tab.tsx";
import { usePickupCount } from "./strip-status.ts";

/** The scenes beside the script: each can be prepared and filmed without leaving the page. */
export function ScenesSidePanel() {
  const film = useProjectStore((state) => state.currentProject?.id);
  // Bins and previews are those of one film.
  return <SidePanel key={film} />;
}

function SidePanel() {
  const imports = useImportedTakes();
  const scenes = useProductionStore((state) => state.scenes);
  const { files, isOpen } = imports;
  const inBin = files.length > 0 ? counted(files.length, "file") : "Import outside video";
  return (
    <div className={styles.panel}>
      <header>
        <ScenesTab />
        <RefreshButton label="Refresh scenes from screenplay" onRefresh={() => appBridge.takeInScript?.()} />
      </header>
      <div className={styles.scroll}>
        <Bins>
          <PickupBin />
          <Bin
            bin="imports"
            icon="download"
            title="UPLOADS"
            text={isOpen ? "📥 Imported Takes" : `📥 Imported Takes\n${inBin}`}
            end={<small>drag to monitor</small>}
            isOpen={isOpen}
            onPress={imports.toggle}
            dragged={["UPLOADS", "📥 Imported Takes"]}
          />
          {isOpen && (
            <ImportedFiles imports={imports} hint="Drag any video onto a scene above to add it as a take" />
          )}
        </Bins>
        <ImportProblem imports={imports} />
        {scenes.length === 0 ? (
          <EmptyState
            icon="film"
            title="No scenes yet"
            text="Scenes will appear as you write scene headings (INT./EXT.)"
          />
        ) : (
          <ol className={styles.scenes}>
            {scenes.map((scene, index) => (
              <ScenePanelSceneCard
                key={scene.number}
                scene={scene}
                shown={index + 1}
                onVideo={(path) => void imports.addToScene(path, scene.number)}
              />
            ))}
          </ol>
        )}
      </div>
    </div>
  );
}

/** A picture that is dropped on it is where the next pickup shot begins. */
function PickupBin() {
  const takes = usePickupCount();
  return (
    <Bin
      bin="pickups"
      icon="camera"
      title="⭐ PICKUP SHOT ⭐"
      text={takes > 0 ? counted(takes, "take") : "Click to shoot a quick take"}
      end={<Badge>Quick Take</Badge>}
      onPress={() => useDirectRunStore.getState().incrementTriggerPickupModal()}
      dragged={["⚡ Pickup Shots"]}
      onPicture={(path) => {
        const { pickupSceneNumber } = useDirectRunStore.getState();
        const key = pickupSceneNumber === null ? "scene-pickup" : sceneKey(pickupSceneNumber);
        useProjectStore.getState().addAnchorFrame(key, path);
        chooseOpeningFrame(path, "bin");
      }}
      onPictureText="Drop to add as opening frame"
    />
  );
}

function ScenePanelSceneCard({
  scene,
  shown,
  onVideo,
}: {
  scene: SceneRecord;
  shown: number;
  onVideo: (path: string) => void;
}) {
  const { isSelected, element, press } = useSceneChoice(scene.number);
  const { isOver, zone } = useDrop({ accepts: ["video"], onDrop: ({ video }) => video && onVideo(video) });
  return (
    <li {...zone} ref={element} className={styles.scene} aria-current={isSelected || undefined}>
      <button type="button" aria-expanded={isSelected} onClick={press}>
        <span>
          <small>SCENE {shown}</small>
          <b>{shownHeading(scene.heading)}</b>
        </span>
        {isOver ? <Badge>Drop to add take</Badge> : !isSelected && <Icon name="chevron-right" size={14} />}
      </button>
      {isSelected && <SceneDetailPanel sceneNumber={scene.number} isBesideScript />}
    </li>
  );
}
