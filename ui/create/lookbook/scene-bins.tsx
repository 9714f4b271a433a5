/*
 * Draws the script's scenes as folding sections, each with a strip of small pictures per bin.
 * Scenes come from the production store, their pictures and folded state from the lookbook store.
 * Paths go down as props, while drops, crops and chosen photos go back through `addToSceneBin` or
 * `dropImageOnSceneBin`, which change the store and so redraw the strips. Only the open viewer and
 * the open dialog are state of a bin itself.
 */
import { useState } from "react";
import type { SceneRecord } from "../../../common/production.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { useDrop } from "../../kit/drop-zone.tsx";
import { Icon, type IconName } from "../../kit/icon.tsx";
import { Section } from "../../kit/section.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { useProductionStore } from "../../stores/production.ts";
import type { ViewedPictures } from "./centre-viewer.tsx";
import { ChoosePhotosDialog } from "./choose-photos-dialog.tsx";
import { ImageLightbox } from "./image-lightbox.tsx";
import { useLookbook } from "./lookbook.ts";
import { PictureThumb } from "./picture-thumb.tsx";
import { Problem } from "./problem.tsx";
import styles from "./scene-bins.module.css";
import {
  addToSceneBin,
  dropImageOnSceneBin,
  openScene,
  type SceneBinId,
  sceneBinKey,
  sceneBins,
  sceneEntryKey,
} from "./scene-pictures.ts";

/** The scenes of the script, each with its four bins of pictures. */
export function SceneBins() {
  const scenes = useProductionStore((state) => state.scenes);
  if (scenes.length === 0) return <p className={styles.hint}>Write your script — scenes appear here.</p>;
  return (
    <div>
      {scenes.map((scene, index) => (
        <LookbookScene key={scene.number} scene={scene} shownNumber={index + 1} />
      ))}
    </div>
  );
}

/**
 * `shownNumber` is the scene's place in the list, while its bins, its fold and its errors are
 * filed under `scene.number`. The two may differ: a scene numbered 7 that stands third shows "#3"
 * and is kept as "scenes:7".
 */
function LookbookScene({ scene, shownNumber }: { scene: SceneRecord; shownNumber: number }) {
  const isOpen = useLookbook(({ expanded }) => expanded.has(sceneEntryKey(scene)));
  // Undefined until the first read has ended, which gives the spinner below; a scene that was read
  // and has no pictures has four empty bins instead.
  const bins = useLookbook(({ scenes }) => scenes[scene.number]);
  // Counts over all bins, so a picture that lies in two of them counts twice. Zero is turned into
  // undefined below, so that an empty scene shows the same as an unread one.
  const count = bins && Object.values(bins).flat().length;
  return (
    <Section
      look="caps"
      lead={`#${shownNumber}`}
      title={scene.location || shownHeading(scene.heading)}
      count={count || undefined}
      isOpen={isOpen}
      onToggle={(isOpen) => openScene(scene, isOpen)}
    >
      <Problem at={sceneEntryKey(scene)} />
      {bins ? (
        sceneBins.map(({ id, label, icon }) => (
          <SceneBin key={id} {...{ scene, id, label, icon }} paths={bins[id]} />
        ))
      ) : (
        <div className={styles.waiting}>
          <Spinner label="Loading" />
        </div>
      )}
    </Section>
  );
}

interface SceneBinProps {
  scene: SceneRecord;
  id: SceneBinId;
  label: string;
  icon: IconName;
  /**
   * Must be free of duplicates, since the strip uses each path as its React key; `binsOf` sees to
   * it.
   */
  paths: readonly string[];
}

function SceneBin({ scene, id, label, icon, paths }: SceneBinProps) {
  // Holds the list as it was at the click, so that the index still points at the same picture when
  // a crop or a drop makes the bin be read again.
  const [viewed, setViewed] = useState<ViewedPictures | null>(null);
  // The dialog is mounted only while this is true, so its own state starts afresh at each opening.
  const [isChoosing, setChoosing] = useState(false);
  return (
    <>
      <SceneBinStrip
        {...{ label, icon, paths }}
        onDrop={(picture) => void dropImageOnSceneBin(scene, id, picture)}
        onClickImage={(index) => setViewed({ paths, index })}
        onAdd={() => setChoosing(true)}
      />
      <Problem at={sceneBinKey(scene, id)} />
      <ImageLightbox
        viewed={viewed}
        onView={setViewed}
        onCropped={(crop) => void addToSceneBin(scene, id, [crop])}
      />
      {isChoosing && (
        <ChoosePhotosDialog
          onChoose={(paths) => void addToSceneBin(scene, id, paths)}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  );
}

export interface SceneBinStripProps {
  label: string;
  icon: IconName;
  paths: readonly string[];
  /**
   * Gets undefined when what was dropped brings no picture; `dropImageOnSceneBin` then does
   * nothing.
   */
  onDrop: (picture: string | undefined) => void;
  onClickImage: (index: number) => void;
  onAdd: () => void;
}

function SceneBinStrip({ label, icon, paths, onDrop, onClickImage, onAdd }: SceneBinStripProps) {
  const { isOver, zone } = useDrop({ accepts: ["picture"], onDrop: ({ picture }) => onDrop(picture) });
  return (
    <div {...zone} className={styles.bin} role="group" aria-label={label}>
      <h4>
        <Icon name={icon} size={14} />
        {label}
        {paths.length > 0 && <small>{paths.length}</small>}
        {isOver && <em>drop here</em>}
      </h4>
      <div className={styles.row}>
        {paths.map((path, index) => (
          <PictureThumb
            key={path}
            path={path}
            name={`${label} ${index + 1}`}
            tip="Click to enlarge · drag to center"
            onClick={() => onClickImage(index)}
          />
        ))}
        <button
          type="button"
          className={styles.add}
          aria-label={`Add photos to ${label}`}
          data-tip="Add photos"
          onClick={onAdd}
        >
          <Icon name="plus" />
        </button>
      </div>
    </div>
  );
}
