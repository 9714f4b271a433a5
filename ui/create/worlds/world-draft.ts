import { bridge } from "../../bridge.ts";
import { createStore } from "../../stores/create-store.ts";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { type TrainingMode, trainingModes } from "./training-modes.ts";
import { generateTriggerWord } from "./trigger-word.ts";

/** A world that is being prepared. */
interface WorldDraft {
  film: string | null;
  worldName: string;
  triggerWord: string;
  /** The word was typed, and no longer follows the name. */
  isWordTyped: boolean;
  trainingMode: TrainingMode;
  steps: number;
  images: readonly TrainingImageEntry[];
  /** The run that writes captions, while there is one. */
  captionRun: symbol | null;
  /** Pictures about which it had nothing to say. */
  uncaptioned: number;
}

export interface TrainingImageEntry {
  /** Unique in the list. */
  path: string;
  name: string;
  caption: string;
  captioning: boolean;
}

export const fewestImages = 15;
export const mostImages = 50;

const empty: Omit<WorldDraft, "film"> = {
  ...{ worldName: "", triggerWord: "", isWordTyped: false, trainingMode: "style", steps: 2500 },
  ...{ images: [], captionRun: null, uncaptioned: 0 },
};

export const useWorldDraft = createStore<WorldDraft>(() => ({ ...empty, film: null }));

/** Begins with what the film's world says. Pictures and captions are work: they are still there when the dialog was only
 *  closed. */
export function beginWorldDraft(): void {
  const { worldBuilder } = useProjectStore.getState();
  const { worldName = "", triggerWord = "", trainingMode } = worldBuilder ?? {};
  const film = projectToken();
  if (useWorldDraft.getState().film !== film) useWorldDraft.setState({ ...empty, film });
  useWorldDraft.setState({ triggerWord, isWordTyped: false });
  nameWorld(worldName);
  chooseMode(trainingMode === "subject" ? "subject" : "style");
}

export function nameWorld(worldName: string): void {
  const { isWordTyped, triggerWord } = useWorldDraft.getState();
  const follows = !isWordTyped && worldName !== "";
  useWorldDraft.setState({
    worldName,
    triggerWord: follows ? generateTriggerWord(worldName) : triggerWord,
  });
}

export function typeTriggerWord(text: string): void {
  useWorldDraft.setState({
    triggerWord: text.toLowerCase().replace(/[^a-z0-9]/g, ""),
    isWordTyped: true,
  });
}

export function chooseMode(trainingMode: TrainingMode): void {
  useWorldDraft.setState({ trainingMode, steps: trainingModes[trainingMode].usual });
}

/** Those that are new, as far as there is room. */
export function addImages(paths: readonly string[]): void {
  const { images } = useWorldDraft.getState();
  const known = new Set(images.map(({ path }) => path));
  const added = [...new Set(paths)]
    .filter((path) => !known.has(path))
    .map((path) => ({ path, name: path.split("/").at(-1)!, caption: "", captioning: false }));
  useWorldDraft.setState({ images: [...images, ...added].slice(0, mostImages) });
}

export function removeImage(path: string): void {
  useWorldDraft.setState(({ images }) => ({ images: images.filter((image) => image.path !== path) }));
}

export function removeAllImages(): void {
  useWorldDraft.setState({ images: [] });
}

export function changeImage(path: string, change: Partial<TrainingImageEntry>): void {
  useWorldDraft.setState(({ images }) => ({
    images: images.map((image) => (image.path === path ? { ...image, ...change } : image)),
  }));
}

export const isCaptioned = ({ caption }: TrainingImageEntry) => caption.trim() !== "";

/** Has a caption written for each picture that lacks one, one after another. */
export async function captionImages(): Promise<void> {
  if (useWorldDraft.getState().captionRun) return;
  const captionRun = Symbol();
  useWorldDraft.setState({ captionRun, uncaptioned: 0 });
  const entry = (path: string) => useWorldDraft.getState().images.find((image) => image.path === path);
  let uncaptioned = 0;
  for (const { path } of useWorldDraft.getState().images.filter((image) => !isCaptioned(image))) {
    if (!entry(path)) continue;
    changeImage(path, { captioning: true });
    const caption =
      (await bridge()
        ?.worldBuilderAutoCaption({ imagePath: path })
        .catch(() => "")) || "";
    // Somebody may have typed one meanwhile.
    const present = entry(path);
    changeImage(path, { captioning: false, ...(present && !isCaptioned(present) && { caption }) });
    if (present && !caption) uncaptioned++;
  }
  if (useWorldDraft.getState().captionRun === captionRun) {
    useWorldDraft.setState({ captionRun: null, uncaptioned });
  }
}
