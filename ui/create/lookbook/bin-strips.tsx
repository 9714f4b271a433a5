/*
 * Shows two strips of pictures, renders and captures, that differ only in their words, in the
 * bridge method that lists them and in the window event that tells of a change. BinStrip fetches
 * its list at the start, after each such event, on Refresh, after a crop and when the project's
 * path changes. It draws the first 80 until the rest is asked for, and a click opens the lightbox
 * on a copy of the list as it was then.
 */
import { useCallback, useEffect, useState } from "react";
import type { ListedPicture } from "../../../bridge/contracts/create.ts";
import { messageOf } from "../../../common/result.ts";
import { bridge } from "../../bridge.ts";
import { Button } from "../../kit/button.tsx";
import type { IconName } from "../../kit/icon.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { PictureGrid } from "../../kit/picture-grid.tsx";
import { RefreshButton } from "../../kit/refresh-button.tsx";
import { Section } from "../../kit/section.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { onWindowEvent } from "../../window-events.ts";
import styles from "./bin-strips.module.css";
import type { ViewedPictures } from "./centre-viewer.tsx";
import { HeadCount } from "./head-count.tsx";
import { ImageLightbox } from "./image-lightbox.tsx";
import { PictureThumb } from "./picture-thumb.tsx";

/** The pictures of the workbench, newest first. */
export function RendersStrip() {
  return (
    <BinStrip
      title="Renders"
      icon="image"
      list="rendersListBin"
      changed="renders-bin-updated"
      empty="Renders appear here — drag them into sections above."
      hint="Drag renders into sections above · click to enlarge"
    />
  );
}

/** The frames taken out of films, newest first. */
export function CapturesStrip() {
  return (
    <BinStrip
      title="Captures"
      icon="camera"
      list="rendersListCaptures"
      changed="capture-saved"
      empty="Frame captures from the Direct tab appear here."
      hint="Drag into storyboard slots · click to enlarge"
    />
  );
}

interface BinStripProps {
  title: string;
  icon: IconName;
  /**
   * The name of the bridge method itself, called by it below. It must go with the event in
   * changed, or the strip would reload at the wrong moments.
   */
  list: "rendersListBin" | "rendersListCaptures";
  changed: "renders-bin-updated" | "capture-saved";
  empty: string;
  hint: string;
}

function BinStrip({ title, icon, list, changed, empty, hint }: BinStripProps) {
  const [images, setImages] = useState<readonly ListedPicture[]>([]);
  const [problem, setProblem] = useState<string>();
  /** As they were when one was opened: a render that comes in meanwhile must not push it aside. */
  const [viewed, setViewed] = useState<ViewedPictures | null>(null);
  /** What stands below is within reach until all are asked for. */
  const [most, setMost] = useState(80);

  // Kept the same while list is, since the effect below depends on it and would otherwise load
  // again after each drawing.
  const load = useCallback(async () => {
    try {
      // The whole list is fetched at once; the limit of 80 applies only to what is drawn, so the
      // count in the heading is that of all.
      const answer = await bridge()![list]({ all: true });
      setImages(answer.images);
      setProblem(undefined);
    } catch (error) {
      // The pictures fetched before stay in view beneath the message, which the next successful
      // load clears.
      setProblem(messageOf(error));
    }
  }, [list]);
  // Saved under another name, the film has its pictures elsewhere.
  const folder = useProjectStore((state) => state.currentProject?.path);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the pictures lie beside the film's folder.
  useEffect(() => {
    // Loads once and then at each event. What onWindowEvent returns serves as the clean-up, so a
    // changed path or a closed strip doesn't leave an old listener behind. The errors are caught
    // in load, so its promise can be dropped.
    void load();
    return onWindowEvent(changed, () => void load());
  }, [load, changed, folder]);

  // Of 200 pictures 80 are drawn, and the button raises the limit to infinity, which slice takes
  // as the end of the list, so later arrivals show as well. The slice begins at 0, so an index in
  // the grid is also right for the full list of paths given to the lightbox, which can thus go
  // past the 80.
  return (
    <div className={styles.strip}>
      <Section
        title={title}
        icon={icon}
        tools={
          <>
            <RefreshButton label="Refresh" onRefresh={() => void load()} />
            <HeadCount count={images.length} />
          </>
        }
        startsOpen
      >
        {problem && <ErrorBox message={problem} />}
        <p>{images.length > 0 ? hint : empty}</p>
        <PictureGrid
          label={title}
          items={images.slice(0, most)}
          keyOf={({ path }) => path}
          least={80}
          aspect={3 / 2}
          gap={4}
          draw={({ name, path }, index) => (
            <PictureThumb
              path={path}
              name={`${title} ${index + 1}`}
              tip={name}
              onClick={() => setViewed({ paths: images.map(({ path }) => path), index })}
            />
          )}
        />
        {images.length > most && (
          <Button tone="quiet" size="small" onClick={() => setMost(Number.POSITIVE_INFINITY)}>
            Show all {images.length}
          </Button>
        )}
      </Section>
      <ImageLightbox viewed={viewed} onView={setViewed} onCropped={() => void load()} />
    </div>
  );
}
