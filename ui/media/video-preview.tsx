import type { ComponentProps } from "react";
import { localUrl } from "../kit/local-url.ts";

export interface VideoPreviewProps extends Omit<ComponentProps<"video">, "src" | "ref"> {
  /** A path on the disk. */
  path: string | undefined;
}

/** The first picture of a video. A film has thousands of takes; only those in sight are read. */
export function VideoPreview({ path, ...rest }: VideoPreviewProps) {
  return <video {...rest} muted preload="metadata" ref={(video) => loadWhenSeen(video!, path)} />;
}

function loadWhenSeen(video: HTMLVideoElement, path: string | undefined): () => void {
  const observer = new IntersectionObserver((entries) => {
    if (!path || !entries.some((entry) => entry.isIntersecting)) return;
    video.src = localUrl(path);
    observer.disconnect();
  });
  observer.observe(video);
  return () => observer.disconnect();
}
