import { shownNumber } from "../../../common/screenplay/scene-numbers.ts";
import { nameOfTake, playableFile, type TakeRecord } from "../../../common/takes.ts";
import { Chip } from "../../kit/chip.tsx";
import { PictureGrid } from "../../kit/picture-grid.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { importsView } from "./scene-takes.ts";

/** Takes from which a frame can be taken. */
export function TakeChips({
  takes,
  chosen,
  currentId,
  onChoose,
}: {
  takes: readonly TakeRecord[];
  /** The file of the one on view. */
  chosen: string | undefined;
  /** The take that the dialog is about: it says so, and the others of its scene go by their number alone. */
  currentId?: string;
  onChoose: (filePath: string) => void;
}) {
  const scenes = useProductionStore((state) => state.scenes);
  const ownScene = takes.find(({ id }) => id === currentId)?.sceneNumber;

  function nameOf(record: TakeRecord): string {
    const { id, sceneNumber, metadata } = record;
    const take = nameOfTake(record);
    if (id === currentId) return `${sceneOf(sceneNumber)} ${take} (current)`;
    const effect = metadata.fxBadge ? " · FX" : "";
    return `${sceneNumber === ownScene ? "" : `${sceneOf(sceneNumber)} `}${take}${effect}`;
  }
  function sceneOf(sceneNumber: number): string {
    if (sceneNumber === importsView) return "Import";
    if (sceneNumber <= 0) return "Pickup";
    const shown = shownNumber(scenes, sceneNumber);
    return shown ? `Sc${shown}` : "Cut scene";
  }
  return (
    <PictureGrid
      label="Takes"
      items={takes}
      keyOf={({ id }) => id}
      least={150}
      // Words alone.
      aspect={Number.POSITIVE_INFINITY}
      foot={25}
      gap={6}
      draw={(take) => {
        const file = playableFile(take);
        return (
          <Chip
            selected={file !== undefined && file === chosen}
            disabled={!file}
            onClick={() => file && onChoose(file)}
          >
            {nameOf(take)}
          </Chip>
        );
      }}
    />
  );
}
