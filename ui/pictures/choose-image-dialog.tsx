import { useEffect, useRef, useState } from "react";
import { bridge } from "../bridge.ts";
import { Button } from "../kit/button.tsx";
import { Icon } from "../kit/icon.tsx";
import { Modal, ModalFooter } from "../kit/modal.tsx";
import { ifSameProject, projectToken } from "../stores/film.ts";
import styles from "./choose-image.module.css";
import { FrameLightbox } from "./frame-lightbox.tsx";
import { useRecordedPictures } from "./library-pictures.ts";
import { PictureBin } from "./picture-bin.tsx";
import type { Picking } from "./picture-tiles.tsx";
import { ScenePictures } from "./scene-pictures.tsx";
import { afterClick, nothingSelected } from "./selection.ts";
import { SourceList } from "./source-list.tsx";
import {
  assetLibrarySections,
  type LibrarySection,
  type PictureList,
  type PictureView,
  type SceneBinSource,
} from "./sources.ts";
import { UploadView } from "./upload-view.tsx";
import { type Asked, useAskedOnce } from "./use-asked-once.ts";

export interface ChooseImageDialogProps {
  /** Called once for each chosen picture. */
  onSelect: (path: string) => void;
  /** The caller takes the dialog away; it asks for that by itself after a choice. */
  onClose: () => void;
  /** Several pictures can be selected, and are handed over together. */
  multiSelect?: boolean;
  /** A click shows the picture large first, and it is chosen there. */
  enlargeToChoose?: boolean;
}

/** All the pictures there are for the open film, to choose from. */
export function ChooseImageDialog({
  onSelect,
  onClose,
  multiSelect = false,
  enlargeToChoose = false,
}: ChooseImageDialogProps) {
  const [film] = useState(projectToken);
  const isOpen = useRef(false);
  const [view, setView] = useState<PictureView>("renders");
  const [tabs, setTabs] = useState<Record<number, SceneBinSource>>({});
  const [selection, setSelection] = useState(nothingSelected);
  const [large, setLarge] = useState<{ paths: readonly string[]; index: number } | null>(null);
  const [lists, askForList] = useAskedOnce(listPictures);
  const [bins, askForBin] = useAskedOnce(listScene);
  const recorded = useRecordedPictures();

  useEffect(() => {
    void askForList("renders");
    for (const { folderKey } of assetLibrarySections) void askForList(folderKey);
  }, [askForList]);

  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  function open(next: PictureView): void {
    if (next === "captures") void askForList(next);
    if (typeof next === "number") void askForBin(next);
    setView(next);
  }
  function choose(paths: Iterable<string>): void {
    // Photos take seconds to copy. Meanwhile the user may have closed the dialog, or opened another film.
    if (!isOpen.current) return;
    ifSameProject(film, () => {
      for (const path of paths) onSelect(path);
    });
    onClose();
  }
  function pick(path: string, grid: readonly string[], isRange = false): void {
    if (multiSelect) setSelection((before) => afterClick(before, path, grid, isRange));
    else if (enlargeToChoose) setLarge({ paths: grid, index: Math.max(0, grid.indexOf(path)) });
    else choose([path]);
  }
  function pictures(list: PictureList): Asked<string[]> {
    const { answer, error } = lists.get(list) ?? {};
    const listed = error === undefined ? answer : [];
    return {
      answer: listed && [...new Set([...listed, ...(recorded[list as LibrarySection] ?? [])])],
      error,
    };
  }

  const count = selection.paths.size;
  const picking: Picking = { isMulti: multiSelect, selected: selection.paths, onPick: pick };
  return (
    <Modal
      label="Choose Image"
      layer="chooser"
      width="min(1040px, 95vw)"
      height="min(680px, 80vh)"
      onClose={onClose}
    >
      <div className={styles.panes}>
        <SourceList view={view} onOpen={open} countOf={(list) => pictures(list).answer?.length} />
        <section className={styles.pane}>
          {view === "upload" ? (
            <UploadView
              isMulti={multiSelect}
              onClose={onClose}
              onChoose={choose}
              onPick={pick}
              onAdd={(photos) =>
                setSelection(({ paths, anchor }) => ({ paths: new Set([...paths, ...photos]), anchor }))
              }
            />
          ) : typeof view === "number" ? (
            <ScenePictures
              sceneNumber={view}
              bin={bins.get(view)}
              source={tabs[view]}
              onSource={(source) => setTabs({ ...tabs, [view]: source })}
              picking={picking}
              onClose={onClose}
            />
          ) : (
            <PictureBin list={view} pictures={pictures(view)} picking={picking} onClose={onClose} />
          )}
          {count > 0 && (
            <ModalFooter>
              <span className={styles.count}>
                <Icon name="check" size={14} /> {count} photo{count === 1 ? "" : "s"} selected
              </span>
              <Button tone="quiet" size="small" onClick={() => setSelection(nothingSelected)}>
                clear
              </Button>
              <Button tone="gold" onClick={() => choose(selection.paths)}>
                Add {count} {count === 1 ? "Photo" : "Photos"} →
              </Button>
            </ModalFooter>
          )}
        </section>
      </div>
      {large && (
        <FrameLightbox
          {...large}
          chooseLabel="Choose this image"
          onNavigate={(index) => setLarge({ ...large, index })}
          onChoose={(path) => choose([path])}
          onClose={() => setLarge(null)}
        />
      )}
    </Modal>
  );
}

async function listPictures(list: PictureList): Promise<string[]> {
  const { rendersListBin, rendersListCaptures, renderListImages } = bridge()!;
  const { images } =
    list === "renders"
      ? await rendersListBin({ all: true })
      : list === "captures"
        ? await rendersListCaptures({ all: true })
        : await renderListImages({ section: list, all: true });
  return images.map(({ path }) => path);
}

const listScene = (sceneNumber: number) => bridge()!.binListSceneImages({ sceneNumber });
