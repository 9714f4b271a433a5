import { type ComponentProps, useState, useSyncExternalStore } from "react";
import { plainPath } from "../../common/local-path.ts";
import { Icon } from "./icon.tsx";
import { localUrl } from "./local-url.ts";
import styles from "./picture.module.css";

const versions = new Map<string, number>();
const shown = new Set<() => void>();

/** Tells every picture on the screen that the file was written anew under the same path. */
export function pictureChanged(path: string): void {
  versions.set(plainPath(path), Date.now());
  for (const update of shown) update();
}

/** The address of a picture, for the places that are no `<Picture>`: a canvas, a poster, a background. */
export function usePictureUrl(path: string): string {
  const version = useSyncExternalStore(
    (update) => {
      shown.add(update);
      return () => shown.delete(update);
    },
    () => versions.get(plainPath(path)),
  );
  return localUrl(path, version);
}

export interface PictureProps extends Omit<ComponentProps<"img">, "src"> {
  /** A path on the disk, or an address the browser can load by itself. */
  path: string;
  alt: string;
}

/** A picture that follows its file. One that can't be shown leaves a quiet field of the same size. */
export function Picture({ path, alt, ...rest }: PictureProps) {
  const url = usePictureUrl(path);
  const [failedUrl, setFailedUrl] = useState<string>();
  if (!path || failedUrl === url) {
    return (
      <span
        role="img"
        aria-label={alt}
        data-tip={path ? "This picture can’t be shown." : undefined}
        className={`${styles.missing} ${rest.className ?? ""}`}
        style={rest.style}
      >
        <Icon name="image" />
      </span>
    );
  }
  return (
    <img draggable={false} decoding="async" {...rest} src={url} alt={alt} onError={() => setFailedUrl(url)} />
  );
}
