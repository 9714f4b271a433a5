/*
 * Lets the director choose the opening frame of a pickup shot, with a preview on top, a row of
 * tabs and the panel of the open tab. The chosen path and the open tab live in one store that
 * picker and preview both read, so a choice made in a panel shows above, and a grab made above
 * shows below. The take to grab from is the picker's own state, handed down to the preview.
 * Painting runs as an order looked up by its place, while grabbing and cropping are local work of
 * the preview.
 */
import { memo, useEffect, useRef, useState } from "react";
import { dollars, picturesCost } from "../../../common/prices.ts";
import { messageOf } from "../../../common/result.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { bridge } from "../../bridge.ts";
import { useFailureUntilLeft, useOrder } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { ImageSlot } from "../../kit/image-slot.tsx";
import { EmptyState, ErrorBox } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Signs } from "../../kit/signs.tsx";
import { Tabs } from "../../kit/tabs.tsx";
import { frameOf } from "../../media/frame-of.ts";
import { createPlayback } from "../../media/playback.ts";
import { Player } from "../../media/player.tsx";
import { ChooseImageDialog } from "../../pictures/choose-image-dialog.tsx";
import { CropFrameDialog } from "../../pictures/crop-frame-dialog.tsx";
import { useMarkup } from "../../stores/markup.ts";
import { useProjectStore } from "../../stores/project.ts";
import { keepFrame } from "../keep-frame.ts";
import { TakeChips } from "../takes/take-chips.tsx";
import { Captures } from "./captures.tsx";
import {
  chooseOpeningFrame,
  framePlace,
  openFrameTab,
  type PickupFrameTab,
  paintOpeningFrame,
  setOpeningFrame,
  useOpeningFrame,
} from "./opening-frame.ts";
import styles from "./pickup.module.css";

/**
 * The type checks each id but not that the list is complete: a tab left out here would have a
 * panel and no way to select it in the row.
 */
const tabs: { id: PickupFrameTab; label: string }[] = [
  { id: "capture", label: "📹 Takes" },
  { id: "captures", label: "📷 Captures" },
  { id: "bin", label: "Browse All" },
  { id: "generate", label: "Generate" },
  { id: "upload", label: "Upload" },
  { id: "none", label: "None" },
];

export interface FramePickerProps {
  /**
   * Handed on to the painting; nothing else here reads it.
   */
  sceneNumber: number | null;
  /** From which a frame can be painted: only known where one can. */
  prompt: string;
  /** The take that is on view first. Once it is another one, that is on view. */
  sourceVideoPath: string | undefined;
  /**
   * The picker is memoised, so a new array with the same takes still makes it render again.
   */
  takes: readonly TakeRecord[];
}

/** The frame that a pickup shot begins with, and the six places where one can come from. */
export const FramePicker = memo(function FramePicker({
  sceneNumber,
  prompt,
  sourceVideoPath,
  takes,
}: FramePickerProps) {
  const { path, tab } = useOpeningFrame();
  // What failed is shown below the panel under whichever tab is open, not only under Generate.
  const { inWork, failed } = useOrder(...framePlace);
  useFailureUntilLeft(...framePlace);
  const isPainting = inWork !== undefined;
  const price = dollars(picturesCost(1, useMarkup()));
  // The prop counts only at the first render; later paths come in through the effect below.
  const [source, setSource] = useState(sourceVideoPath);
  const [isChoosing, setChoosing] = useState(false);
  const lastSource = useRef(sourceVideoPath);
  // The ref holds the last path that arrived, not the one chosen. Suppose a.mp4 came first and the
  // director picked b.mp4: as long as the prop stays a.mp4, b.mp4 remains on view. When c.mp4
  // arrives it takes over, the old frame is dropped and the takes tab opens. A spell of undefined
  // leaves the ref alone, so the return of a.mp4 is not taken for a new shot.
  useEffect(() => {
    if (!sourceVideoPath || sourceVideoPath === lastSource.current) return;
    // The shot has arrived, and the next one may go on from it.
    lastSource.current = sourceVideoPath;
    setSource(sourceVideoPath);
    useOpeningFrame.setState({ path: null, tab: "capture" });
  }, [sourceVideoPath]);

  const frame = (alt: string, otherwise: string) =>
    path ? (
      <div className={styles.thumb}>
        <ImageSlot label={alt} picture={path} onRemove={() => setOpeningFrame(null)} />
      </div>
    ) : (
      <small>{otherwise}</small>
    );
  // These are functions so that only the open tab's panel is built. Captures is therefore mounted,
  // and loads its list, each time its tab is opened.
  const panels: Record<PickupFrameTab, () => React.ReactNode> = {
    capture: () =>
      takes.length > 0 && (
        <>
          <small>
            Select a take — plays in the monitor above. Scrub to the frame you want, then grab it.
          </small>
          <div className={styles.wide}>
            <TakeChips
              takes={takes}
              chosen={source}
              onChoose={(file) => {
                setSource(file);
                // The preview prefers a chosen frame to the player, so a frame grabbed earlier has
                // to go or the newly chosen take would not be seen.
                setOpeningFrame(null, "capture");
              }}
            />
          </div>
        </>
      ),
    captures: () => <Captures chosen={path} onChoose={chooseOpeningFrame} />,
    bin: () => (
      <>
        {frame("Selected frame", "Browse opening frames, storyboards, actor shots and creator renders.")}
        <Button size="small" onClick={() => setChoosing(true)}>
          Browse All…
        </Button>
      </>
    ),
    generate: () => (
      <>
        <small>Generate a frame from your director's prompt below using Nano Banana.</small>
        {frame("Generated frame", "Write your prompt first, then generate.")}
        <Button
          size="small"
          disabled={!prompt.trim()}
          waiting={isPainting}
          data-tip={price}
          onClick={() => void paintOpeningFrame(prompt, sceneNumber)}
        >
          {isPainting ? "Generating…" : "Generate Frame"}
        </Button>
      </>
    ),
    // Opens the same dialog as Browse All, through the same flag.
    upload: () => (
      <>
        {frame("Uploaded frame", "No image selected.")}
        <Button size="small" icon="upload" onClick={() => setChoosing(true)}>
          Choose Image…
        </Button>
      </>
    ),
    none: () => <small>No opening frame — AI improvises from prompt.</small>,
  };

  return (
    <section className={styles.side} aria-label="Opening Frame">
      <Preview source={source} />
      <Tabs label="Opening Frame" look="line" tabs={tabs} selected={tab} onSelect={openFrameTab} />
      <div className={styles.panel}>
        {panels[tab]()}
        {failed && <ErrorBox message={failed.answer.error || "The frame could not be generated."} />}
      </div>
      {isChoosing && (
        <ChooseImageDialog
          enlargeToChoose
          onSelect={(chosen) => chooseOpeningFrame(chosen, "bin")}
          onClose={() => setChoosing(false)}
        />
      )}
    </section>
  );
});

/** The frame as it is, or the take from which it is to be grabbed. */
function Preview({ source }: { source: string | undefined }) {
  const { path, tab } = useOpeningFrame();
  const aspect = useProjectStore((state) => state.currentProject?.settings.aspectRatio);
  const [playback] = useState(createPlayback);
  // Tells which of the two buttons waits; null means that neither is at work.
  const [work, setWork] = useState<"grabbing" | "copying" | null>(null);
  const [problem, setProblem] = useState<string>();
  const [cropped, setCropped] = useState<string>();

  // Runs one piece of work and keeps its failure as words. The returned promise does not reject,
  // so the buttons may discard it, and the waiting state ends after a failure as well. This relies
  // on the work being an async function, whose throws become rejections.
  async function whileWorking(kind: typeof work, act: () => Promise<void>): Promise<void> {
    setWork(kind);
    setProblem(undefined);
    await act().catch((error) => setProblem(messageOf(error)));
    setWork(null);
  }
  const grabPickupFrameFromTake = () =>
    whileWorking("grabbing", async () => {
      const { video, pause } = playback.getState();
      if (!video) return;
      // The video is halted before it is read, so that the picture stands still while the frame is
      // taken.
      pause();
      // The store changes only once the file is kept, so a failure leaves the player on view for
      // another try. After success the still takes the player's place.
      setOpeningFrame(await keepFrame(frameOf(video).imageData), "capture");
    });
  // The crop button stands only where there is a path, which is why the path can be asserted.
  const crop = () =>
    whileWorking("copying", async () => {
      // What is cropped may be a picture that scenes and actors show.
      const copy = await bridge()!.imageSaveToProject({ srcPath: path! });
      // The bridge reports this failure in its answer, so it is thrown here for whileWorking to
      // show.
      if (!copy.success) throw new Error(copy.error);
      setCropped(copy.filePath);
    });
  // One element serves two places that exclude each other: over the picture in the other tabs, and
  // beside "Frame captured" in the takes tab.
  const cropButton = (
    <Button
      size="small"
      icon="crop"
      data-tip="Crop this frame"
      waiting={work === "copying"}
      onClick={() => void crop()}
    >
      Crop
    </Button>
  );

  const isFromTake = tab === "capture";
  // The first case that holds is shown: a chosen frame, except under None; then the player, if the
  // takes tab is open and has a source; otherwise words.
  return (
    <>
      <div className={styles.preview}>
        {path && tab !== "none" ? (
          <>
            <Picture path={path} alt="Selected opening frame" />
            {!isFromTake && cropButton}
          </>
        ) : isFromTake && source ? (
          <Player label="Scene Capture" path={source} playback={playback} controls="row">
            <span className={styles.badge}>
              <Badge>Scene Capture</Badge>
            </span>
          </Player>
        ) : (
          <EmptyState text={isFromTake ? "Select a take below to preview" : "No opening frame selected"} />
        )}
      </div>
      <div className={styles.grab}>
        <span>
          Opening Frame <small>(optional)</small>
        </span>
        {isFromTake && path && (
          <>
            Frame captured <Signs>✓</Signs>
            <Button size="small" tone="quiet" onClick={() => setOpeningFrame(null, "capture")}>
              ↩ Retake
            </Button>
            {cropButton}
          </>
        )}
        {isFromTake && !path && source && (
          <Button size="small" waiting={work === "grabbing"} onClick={() => void grabPickupFrameFromTake()}>
            {work === "grabbing" ? "Saving…" : "📷 Grab this Frame"}
          </Button>
        )}
      </div>
      {problem && <ErrorBox message={problem} />}
      {cropped && (
        <CropFrameDialog
          src={cropped}
          sourcePath={cropped}
          title="Crop Opening Frame"
          aspectRatio={aspect || undefined}
          onUse={(file) => {
            // The opening frame changes only here, so closing the dialog leaves the uncropped
            // picture in place.
            setOpeningFrame(file);
            setCropped(undefined);
          }}
          onClose={() => setCropped(undefined)}
        />
      )}
    </>
  );
}
