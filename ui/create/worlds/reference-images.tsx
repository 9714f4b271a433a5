import { useState } from "react";
import { bridge } from "../../bridge.ts";
import { Button } from "../../kit/button.tsx";
import { DropZone } from "../../kit/drop-zone.tsx";
import { pathsOfDroppedFiles } from "../../kit/dropped-files.ts";
import { Signs } from "../../kit/signs.tsx";
import styles from "./images.module.css";
import { TrainingImageTile } from "./training-image-tile.tsx";
import {
  addImages,
  captionImages,
  fewestImages,
  isCaptioned,
  mostImages,
  removeImage,
  useWorldDraft,
} from "./world-draft.ts";
import worlds from "./worlds.module.css";

const advice = [
  "✓ High resolution — 1024×1024px or larger preferred",
  "✓ Consistent — all feel like they belong to the same world",
  "✓ Clear — no heavy compression, noise, or blur",
  "✓ Varied — different scenes, angles, subjects within the same style",
  "✗ Avoid: screenshots, watermarked images, heavily filtered social photos",
];

/** The pictures that a world is trained on. */
export function ReferenceImages({ columns }: { columns: number }) {
  const images = useWorldDraft((draft) => draft.images);
  const [edited, setEdited] = useState<string | null>(null);
  return (
    <>
      <ul className={worlds.notice}>
        {advice.map((line) => (
          <li key={line}>
            <Signs>{line}</Signs>
          </li>
        ))}
      </ul>
      <DropZone
        accepts={["files"]}
        title="Drag & drop images here"
        text={
          <Button size="small" onClick={() => void chooseImages()}>
            Choose Images
          </Button>
        }
        onDrop={({ files }) => void takeFiles(files)}
      />
      {images.length > 0 && (
        <>
          <Counts />
          <CaptionTip />
          <ul
            className={styles.grid}
            style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
            aria-label="Reference images"
          >
            {images.map((image) => (
              <TrainingImageTile
                key={image.path}
                image={image}
                isEditing={edited === image.path}
                onEdit={(isEditing) => setEdited(isEditing ? image.path : null)}
                onRemove={() => removeImage(image.path)}
              />
            ))}
          </ul>
        </>
      )}
    </>
  );
}

async function chooseImages(): Promise<void> {
  const chosen = await bridge()
    ?.worldBuilderPickImages()
    .catch(() => []);
  addImages(chosen ?? []);
}

async function takeFiles(files: File[]): Promise<void> {
  const pictures = files.filter(({ name }) => /\.(jpe?g|png|webp)$/i.test(name)).slice(0, mostImages);
  addImages((await pathsOfDroppedFiles(pictures)).filter(Boolean));
}

function Counts() {
  const { images, captionRun, uncaptioned } = useWorldDraft();
  const captioned = images.filter(isCaptioned).length;
  const isDone = captioned === images.length;
  return (
    <>
      <div className={styles.counts}>
        <span data-tone={images.length < fewestImages ? "bad" : images.length < 25 ? "fair" : "good"}>
          {images.length} images {verdict(images.length)}
        </span>
        <span data-tone={isDone ? "good" : "fair"}>
          {captioned} / {images.length} captioned{isDone && " ✓"}
        </span>
        <Button size="small" disabled={captionRun !== null} onClick={() => void captionImages()}>
          {captionRun ? "Captioning..." : "Auto-caption all ✦"}
        </Button>
      </div>
      {uncaptioned > 0 && (
        <p className={styles.problem} role="alert">
          {uncaptioned === 1 ? "One image" : `${uncaptioned} images`} could not be captioned. Try again, or
          describe what is in them yourself.
        </p>
      )}
    </>
  );
}

function verdict(count: number): string {
  if (count < fewestImages) return `— need at least ${fewestImages}`;
  if (count < 25) return "— good start, 25+ recommended";
  return count <= 35 ? "✓ great" : "✓ excellent";
}

function CaptionTip() {
  return (
    <div className={worlds.notice}>
      <p>
        <b>
          <Signs>💡</Signs> Caption tip:
        </b>{" "}
        Describe WHAT is in the image, not the style. The style is learned automatically from your trigger
        word.
      </p>
      <p data-tone="good">
        <Signs>✓</Signs> "rain-soaked street at night, neon signs reflected in puddles"
      </p>
      <p data-tone="bad">
        <Signs>✗</Signs> "cyberpunk style image" or "my artistic style"
      </p>
    </div>
  );
}
