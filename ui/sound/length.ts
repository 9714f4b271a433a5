import { localUrl } from "../kit/local-url.ts";

/** In seconds; 0 when it can't be told. */
export function lengthOfSound(path: string): Promise<number> {
  return new Promise((resolve) => {
    const audio = new Audio();
    audio.preload = "metadata";
    audio.onloadedmetadata = () => resolve(Number.isFinite(audio.duration) ? audio.duration : 0);
    audio.onerror = () => resolve(0);
    audio.src = localUrl(path);
  });
}
