import { sceneKey } from "../../../common/continuity.ts";
import { counted } from "../../../common/words.ts";
import { Badge } from "../../kit/chip.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { RefreshButton } from "../../kit/refresh-button.tsx";
import { useRestLater } from "../../kit/rest-later.ts";
import { appBridge } from "../../stores/app-bridge.ts";
import { useDirectRunStore } from "../../stores/direct-run.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { chooseOpeningFrame } from "../pickup/opening-frame.ts";
import { useScenesWithNewTakes } from "../takes/new-takes.ts";
import { Bin, Bins, ImportedFiles, ImportProblem } from "./bins.tsx";
import { useImportedTakes } from "./imported-takes.ts";
import { SceneStripRow } from "./scene-strip-row.tsx";
import styles from "./scene-strips.module.css";
import { showPickups } from "./scene-strips-panel.tsx";
import { ScenesTab } from "./scenes-tab.tsx";
import { usePickupCount, useStripStatuses } from "./strip-status.ts";

/** The scenes beside the script: each can be prepared and filmed without leaving the page. */
export function ScenesSidePanel() {
  const film = useProjectStore((state) => state.currentProject?.id);
  // Bins and previews are those of one film.
  return <SidePanel key={film} />;
}

function SidePanel() {
  const imports = useImportedTakes();
  const scenes = useProductionStore((state) => state.scenes);
  const inSight = useRestLater(scenes);
  const statusOf = useStripStatuses();
  const withNewTakes = useScenesWithNewTakes();
  const { files, isOpen } = imports;
  const inBin = files.length > 0 ? counted(files.length, "file") : "Import outside video";
  return (
    <div className={styles.panel}>
      <header className={styles.refreshable}>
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
          <ol className={styles.strips}>
            {inSight.map((scene, index) => (
              <SceneStripRow
                key={scene.number}
                isBesideScript
                scene={scene}
                shown={index + 1}
                status={statusOf(scene.number)}
                isReady={withNewTakes.has(scene.number)}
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
      onText={takes > 0 ? showPickups : undefined}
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
