import { type RefObject, useEffect, useRef, useState } from "react";
import { Icon } from "../kit/icon.tsx";
import styles from "./clip-media.module.css";
import { filmstrips, picturesBetween, thumbnails } from "./pictures-of-video.ts";
import { useRead } from "./reader.ts";
import { drawPattern, soundPatterns } from "./sound-pattern.ts";

/** What a clip shows of its file. All of it is read when it comes into sight and kept for as long as the window is open,
 *  so nothing is read again for a trim, a zoom or another clip of the file. */

/** A picture of the video in a box of 16:9, or in whatever shape its place gives it. */
export function ClipThumbnail({ filePath }: { filePath: string | null | undefined }) {
  const box = useRef<HTMLSpanElement>(null);
  const picture = useRead(thumbnails, filePath, useSeen(box));
  return (
    <span ref={box} className={styles.thumbnail}>
      {picture ? <img src={picture} alt="" draggable={false} /> : <Icon name="play" full />}
    </span>
  );
}

/** Pictures side by side through a stretch of the video. They fill the place in which it stands, and stretch with it:
 *  give it a new width when the hand rests. */
export function ClipFilmstrip({
  filePath,
  sourceIn,
  sourceOut,
  width,
}: {
  filePath: string | null | undefined;
  sourceIn: number;
  sourceOut: number;
  /** Pixels: there is a picture for every fifty of them, and at most twenty. */
  width: number;
}) {
  const strip = useRead(filmstrips, filePath);
  if (!strip) return null;
  const count = Math.min(20, Math.max(1, Math.floor(width / 50)));
  return (
    <span className={styles.filmstrip}>
      {picturesBetween(strip, sourceIn, sourceOut, count).map(({ picture }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may stand there twice.
        <img key={place} src={picture} alt="" draggable={false} />
      ))}
    </span>
  );
}

/** How loud a stretch of a sound is, in the colour of the words around it. It fills its place and stretches with it. */
export function ClipWaveform({
  filePath,
  sourceIn,
  sourceOut,
  width,
  height,
}: {
  filePath: string | null | undefined;
  sourceIn: number;
  sourceOut: number;
  width: number;
  height: number;
}) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const pattern = useRead(soundPatterns, filePath);
  useEffect(() => {
    if (!pattern) return;
    // Browsers draw nothing on a canvas that is wider than some ten thousand pixels.
    const size = { width: Math.min(Math.round(width), 8000), height: Math.round(height) };
    const context = Object.assign(canvas.current!, size).getContext("2d")!;
    context.fillStyle = getComputedStyle(canvas.current!).color;
    drawPattern(canvas.current!, pattern, sourceIn, sourceOut);
  }, [pattern, sourceIn, sourceOut, width, height]);
  return pattern ? <canvas ref={canvas} className={styles.waveform} /> : null;
}

function useSeen(element: RefObject<Element | null>): boolean {
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    const watching = new IntersectionObserver((changes) => setSeen(changes.at(-1)!.isIntersecting));
    watching.observe(element.current!);
    return () => watching.disconnect();
  }, [element]);
  return isSeen;
}
