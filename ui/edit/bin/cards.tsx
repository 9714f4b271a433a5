import { type ComponentProps, type ReactNode, useEffect } from "react";
import type { ImportedMedia } from "../../../common/edit/imported-media.ts";
import type { TakeRecord } from "../../../common/takes.ts";
import { effectOf, playableFile } from "../../../common/takes.ts";
import { clockTime } from "../../../common/words.ts";
import { startDrag } from "../../kit/drag.ts";
import { Icon } from "../../kit/icon.tsx";
import { Rating } from "../../kit/rating.tsx";
import { ClipThumbnail } from "../../media/clip-media.tsx";
import { measureTake } from "../../media/measure-take.ts";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { useTakesStore } from "../../stores/takes.ts";
import styles from "./bin.module.css";

interface CardProps extends Omit<ComponentProps<"button">, "name" | "id"> {
  id: string;
  name: string;
  duration: number;
  filePath: string | undefined;
  children?: ReactNode;
}

/** The card whose clip the source viewer shows is blue, like the viewer's name. */
function Card({ id, name, duration, filePath, children, ...rest }: CardProps) {
  const isOnView = useMediaBinStore((state) => state.selectedSourceClipId === id);
  return (
    <button {...rest} type="button" draggable className={styles.card} aria-current={isOnView || undefined}>
      <ClipThumbnail filePath={filePath} />
      {children}
      <span className={styles.label}>
        <b>{name}</b>
        {clockTime(duration || 0)}
      </span>
    </button>
  );
}

export function ClipBinTakeCard({
  take,
  isMultiSelected,
  ...rest
}: Omit<ComponentProps<"button">, "name" | "id"> & { take: TakeRecord; isMultiSelected: boolean }) {
  const { id, takeNumber, metadata } = take;
  const filePath = playableFile(take);
  const effect = useTakesStore(({ takes }) => effectOf(take, takes));
  useEffect(() => {
    if (filePath && !metadata.duration) void measureTake(id);
  }, [id, filePath, metadata.duration]);
  return (
    <Card
      {...rest}
      id={id}
      name={(metadata.coverageLabel || `T${takeNumber}`) + effect}
      duration={metadata.duration}
      filePath={filePath}
      data-take={id}
      aria-pressed={isMultiSelected}
    >
      <span className={styles.rating}>
        <Rating rating={metadata.rating} size={10} onPicture />
      </span>
      {isMultiSelected && (
        <span className={styles.tick}>
          <Icon name="check" size={12} />
        </span>
      )}
    </Card>
  );
}

export function ImportedVideoCard({ video }: { video: ImportedMedia }) {
  const { id, name, duration, filePath } = video;
  return (
    <Card
      {...{ id, duration, filePath }}
      name={effectFirst(video)}
      data-tip={name}
      onClick={() => useMediaBinStore.getState().setSelectedSourceClip(id)}
      onDragStart={(event) => startDrag(event, { clips: [{ type: "imported_video", id, name, duration }] })}
    />
  );
}

/** On the narrow cards one would read the same "INT. LI…" on everything that was restyled. */
function effectFirst({ name, filePath }: ImportedMedia): string {
  if (!/[/\\]restyle[/\\]/.test(filePath)) return name;
  return name.replace(/^(.+) — (.+)$/, "$2 — $1");
}

export function ImportedSound({ audio: { id, name, duration } }: { audio: ImportedMedia }) {
  return (
    <span
      draggable
      className={styles.sound}
      data-tip={name}
      onDragStart={(event) => startDrag(event, { clips: [{ type: "imported_audio", id, name, duration }] })}
    >
      <Icon name="music" size={12} />
      <span className={styles.soundName}>{name}</span>
      <small className={styles.seconds}>{clockTime(duration)}</small>
    </span>
  );
}
