import type { SceneBinImages } from "../../bridge/contracts/pictures.ts";
import { sceneTitle } from "../../common/screenplay/scene-numbers.ts";
import { ModalBody, ModalHeader } from "../kit/modal.tsx";
import { EmptyState, ErrorBox } from "../kit/panel.tsx";
import { Tabs } from "../kit/tabs.tsx";
import { useProductionStore } from "../stores/production.ts";
import styles from "./choose-image.module.css";
import { PickerSpinner, type Picking, PictureTiles } from "./picture-tiles.tsx";
import {
  firstFilled,
  librarySectionLabels,
  picturesOfScene,
  type SceneBinSource,
  sceneBinSources,
} from "./sources.ts";
import type { Asked } from "./use-asked-once.ts";

export interface ScenePicturesProps {
  sceneNumber: number;
  bin: Asked<SceneBinImages> | undefined;
  /** The tab that the user opened; without it the first one that holds something is open. */
  source: SceneBinSource | undefined;
  onSource: (source: SceneBinSource) => void;
  picking: Picking;
  onClose: () => void;
}

/** Everything there is to see of one scene. */
export function ScenePictures({
  sceneNumber,
  bin: { answer: bin, error } = {},
  source: opened,
  onSource,
  picking,
  onClose,
}: ScenePicturesProps) {
  const scenes = useProductionStore((state) => state.scenes);
  const source = opened ?? (bin ? firstFilled(bin) : "keyframes");
  const { label } = sceneBinSources.find(({ id }) => id === source)!;
  const groups = bin ? picturesOfScene(bin, source) : [];
  return (
    <>
      <ModalHeader title={sceneTitle(scenes, sceneNumber)} onClose={onClose}>
        {picking.isMulti && <small>Shift+click range</small>}
      </ModalHeader>
      <div className={styles.tabs}>
        <Tabs
          label="Pictures of the scene"
          look="line"
          selected={source}
          onSelect={onSource}
          tabs={sceneBinSources.map(({ id, label }) => ({ id, label: withCount(label, bin, id) }))}
        />
      </div>
      <ModalBody key={`${sceneNumber} ${source}`}>
        {error ? (
          <ErrorBox message={error} />
        ) : !bin ? (
          <PickerSpinner />
        ) : groups.length === 0 ? (
          <EmptyState
            icon="image"
            text={`No ${source === "creator" ? "creator renders" : label.toLowerCase()} for this scene yet`}
          />
        ) : source === "creator" ? (
          groups.map(({ section, paths }) => {
            const name = librarySectionLabels.get(section) ?? section;
            return (
              <section key={section} className={styles.group}>
                <h3>{name}</h3>
                <PictureTiles label={name} paths={paths} isSquare picking={picking} />
              </section>
            );
          })
        ) : (
          <PictureTiles label={label} paths={groups[0]!.paths} picking={picking} />
        )}
      </ModalBody>
    </>
  );
}

function withCount(label: string, bin: SceneBinImages | undefined, source: SceneBinSource) {
  const count = bin ? picturesOfScene(bin, source).flatMap(({ paths }) => paths).length : 0;
  return count > 0 ? `${label} ${count}` : label;
}
