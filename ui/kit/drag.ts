import "./drag.css";

/** Everything that can be dragged through the studio, and what its drag carries. One drag may carry several things. */
export interface Dragged {
  /** A scene of the script: its number. */
  scene: number;
  /** All pickup shots, or all imported takes. */
  bin: "pickups" | "imports";
  /** A video that is no take yet: where it lies. */
  video: string;
  /** A picture: where it lies. */
  picture: string;
  /** A shot type: its name. */
  shot: string;
  /** An actor, and the role that loses them when they are moved. */
  actor: { id: string; fromRole?: string };
  /** A word that an actor is built from, out of the list and off the actor again. */
  chip: string;
  placedChip: string;
  /** What the timeline takes. */
  clips: DraggedClip[];
  /** An item of the lookbook that is moved within its section. */
  lookbookItem: { sectionId: string; itemName: string };
  /** A picture that is moved within its item's strip. */
  stripPicture: { sectionId: string; itemName: string; index: number };
}

export interface DraggedClip {
  type: "take" | "imported_video" | "imported_audio" | "music_take" | "sfx_take";
  id: string;
  name: string;
  /** Seconds; 0 when it isn't known. */
  duration: number;
  sceneNumber?: number;
}

export type DraggedKind = keyof Dragged;

/** While a drag hangs over the window, a page can see these names, and nothing else of it. */
const dataTypes: Record<DraggedKind, string> = {
  scene: "application/x-direct-scene",
  bin: "application/x-take-bin",
  video: "application/x-external-take",
  picture: "application/x-render-image",
  shot: "application/x-shot-name",
  actor: "application/x-cast-actor",
  chip: "application/x-actor-chip",
  placedChip: "application/x-placed-chip",
  clips: "application/x-timeline-clips",
  lookbookItem: "application/x-reorder-item",
  stripPicture: "application/x-strip-reorder",
};

/** Call it when a drag starts. What is `shown` hangs on the pointer in place of the thing itself: lines, or a picture
 *  made small, which would else hide where it goes. */
export function startDrag(
  { dataTransfer }: Pick<DragEvent, "dataTransfer">,
  things: Partial<Dragged>,
  {
    effect = "copy",
    shown,
  }: { effect?: DataTransfer["effectAllowed"]; shown?: readonly string[] | HTMLImageElement | null } = {},
): void {
  if (!dataTransfer) return;
  dataTransfer.effectAllowed = effect;
  for (const [kind, thing] of Object.entries(things) as [DraggedKind, unknown][]) {
    dataTransfer.setData(dataTypes[kind], plainTexts.has(kind) ? String(thing) : JSON.stringify(thing));
  }
  if (shown) hangOnPointer(dataTransfer, shown);
}

export function carries({ types }: DataTransfer, kind: DraggedKind): boolean {
  return types.includes(dataTypes[kind]);
}

/** What a drop brings. Drags may come from other programs too: what can't be read isn't there. */
export function draggedThings(dataTransfer: DataTransfer): Partial<Dragged> {
  const things: Record<string, unknown> = {};
  for (const kind of Object.keys(dataTypes) as DraggedKind[]) {
    const text = dataTransfer.getData(dataTypes[kind]);
    if (!text) continue;
    try {
      things[kind] = plainTexts.has(kind) ? text : JSON.parse(text);
    } catch {
      console.warn("[drag] Could not read what was dropped:", kind);
    }
  }
  return things;
}

const plainTexts = new Set<DraggedKind>(["bin", "video", "picture", "shot", "chip", "placedChip"]);

function hangOnPointer(dataTransfer: DataTransfer, shown: readonly string[] | HTMLImageElement): void {
  const label = document.createElement("div");
  label.className = "dragged";
  if (shown instanceof HTMLImageElement) label.append(madeSmall(shown));
  else
    label.append(
      ...shown.map((line) => Object.assign(document.createElement("span"), { textContent: line })),
    );
  document.body.append(label);
  dataTransfer.setDragImage(label, 60, 20);
  // The browser takes its picture when this event is over.
  setTimeout(() => label.remove());
}

/** Another `<img>` would not be loaded in time. */
function madeSmall(picture: HTMLImageElement): HTMLCanvasElement {
  const { naturalWidth, naturalHeight } = picture;
  const scale = Math.min(1, 120 / Math.max(naturalWidth, naturalHeight, 1));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, naturalWidth * scale);
  canvas.height = Math.max(1, naturalHeight * scale);
  canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}
