import { counted } from "../../common/words.ts";
import { ModalBody, ModalHeader } from "../kit/modal.tsx";
import { EmptyState, ErrorBox } from "../kit/panel.tsx";
import { PickerSpinner, type Picking, PictureTiles } from "./picture-tiles.tsx";
import { librarySectionLabels, type PictureList } from "./sources.ts";
import type { Asked } from "./use-asked-once.ts";

export interface PictureBinProps {
  list: PictureList;
  pictures: Asked<string[]>;
  picking: Picking;
  onClose: () => void;
}

/** One list of pictures. */
export function PictureBin({ list, pictures: { answer: paths, error }, picking, onClose }: PictureBinProps) {
  const label = librarySectionLabels.get(list) ?? (list === "captures" ? "Screen Captures" : "Renders");
  return (
    <>
      <ModalHeader
        title={
          <>
            {label} {paths && <small>{counted(paths.length, "image")}</small>}
          </>
        }
        onClose={onClose}
      >
        {picking.isMulti && <small>Click to select · Shift+click range</small>}
      </ModalHeader>
      <ModalBody key={list}>
        {!paths ? (
          <PickerSpinner />
        ) : paths.length > 0 ? (
          <PictureTiles label={label} paths={paths} picking={picking} />
        ) : error ? (
          <ErrorBox message={error} />
        ) : (
          <EmptyState
            icon="image"
            text={
              list === "captures"
                ? "No screen captures yet — capture frames from the Director's Monitor"
                : `No ${label.toLowerCase()} yet — generate images in the Create tab and they'll appear here`
            }
          />
        )}
      </ModalBody>
    </>
  );
}
