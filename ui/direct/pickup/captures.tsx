/*
 * Loads the list of captured frames when it is mounted and shows them as tiles. A click on a tile
 * only enlarges the frame; the choice is made in the lightbox and handed to the parent.
 */
import { useEffect, useState } from "react";
import { messageOf } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { ErrorBox } from "../../kit/panel.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { FrameLightbox } from "../../pictures/frame-lightbox.tsx";
import { PictureTiles } from "../../pictures/picture-tiles.tsx";
import styles from "./pickup.module.css";

/** The frames that were captured from the monitor, the newest first. */
export function Captures({ chosen, onChoose }: { chosen: string | null; onChoose: (path: string) => void }) {
  // Undefined means that the list is still loading; an empty list has words of its own below.
  const [paths, setPaths] = useState<string[]>();
  const [problem, setProblem] = useState<string>();
  // The first frame has index 0, so closed is undefined and the lightbox is tested against that,
  // not for truth.
  const [large, setLarge] = useState<number>();
  // This runs once for each mounting, so a frame captured while the tiles are on view is missing
  // until they are mounted again.
  useEffect(() => {
    bridge()!
      .rendersListCaptures()
      .then(
        ({ images }) => setPaths(images.map(({ path }) => path)),
        (error) => setProblem(messageOf(error)),
      );
  }, []);

  if (problem) return <ErrorBox message={problem} />;
  if (!paths) return <Spinner label="Loading" />;
  if (paths.length === 0) {
    return <small>No screen captures yet. Use the Capture button in the Director monitor.</small>;
  }
  return (
    <>
      <div className={styles.wide}>
        <PictureTiles
          label="Capture"
          paths={paths}
          least={120}
          picking={{
            isMulti: true,
            selected: new Set([chosen ?? ""]),
            onPick: (path) => setLarge(paths.indexOf(path)),
          }}
        />
      </div>
      {large !== undefined && (
        <FrameLightbox
          paths={paths}
          index={large}
          onNavigate={setLarge}
          onClose={() => setLarge(undefined)}
          onChoose={(path) => {
            onChoose(path);
            setLarge(undefined);
          }}
        />
      )}
    </>
  );
}
