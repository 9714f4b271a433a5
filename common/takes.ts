export type TakeRating = "unrated" | "green" | "yellow" | "red";

/** One recorded take. Scenes 1..n are the script's, 0 and -2 pickup shots, -1 imported takes. */
export interface TakeRecord {
  sceneNumber: number;
  segmentNumber: number;
  takeNumber: number;
  metadata: TakeMetadata;
  id: string;
  createdAt: string;
}

export interface TakeMetadata {
  sceneNumber: number;
  sceneHeading: string;
  /** All that it shows, where that are several scenes. */
  sceneNumbers?: number[];
  segmentNumber: number;
  takeNumber: number;
  createdAt: string;
  /** Seconds; 0 when unknown. */
  duration: number;
  rating: TakeRating;
  filePath: string;
  filmStock?: string;
  directingStyle?: string;
  dpStyle?: string;
  aspectRatio?: string;
  era?: string;
  genre?: string;
  notesBeforeTake?: string;
  notesAfterTake?: string;
  castDirection?: string;
  dpDirection?: string;
  setDirection?: string;
  thumbnailPath?: string;
  coverageLabel?: string;
  isPickupShot?: boolean;
  pickupPrompt?: string;
  segmentDescriptions?: unknown[];
  videoModel?: string;
  openingFramePath?: string;
  maxChunks?: number;
  perShotPrompts?: unknown[];
  referenceImagePaths?: string[];
  cost?: number;
  renderWarnings?: string[];
  plan?: unknown;
  characterConsistency?: unknown[];
  sourceTakeId?: string;
  fxBadge?: string;
  fxCount?: number;
}

/** As a take is called wherever it is listed. Those of a coverage go by what they show: "Master". */
export function nameOfTake({ takeNumber, metadata }: TakeRecord): string {
  return metadata.coverageLabel || `Take ${takeNumber}`;
}

/** The video of a take, where it has one. */
export function playableFile(take: TakeRecord | null | undefined): string | undefined {
  return realPath(take?.metadata?.filePath);
}

/** Rehearsals name files that were never made. */
export function realPath(path: string | null | undefined): string | undefined {
  return path && !/^(?:\/mock\/|mock:\/\/)/.test(path) ? path : undefined;
}

/** What a take with an effect is called besides its name: " · FX 1". Versions are counted within their source, which may
 *  be gone. */
export function effectOf({ id, metadata }: TakeRecord, takes: readonly TakeRecord[]): string {
  const { sourceTakeId } = metadata;
  if (!sourceTakeId) return "";
  const versions = takes.filter((take) => take.metadata.sourceTakeId === sourceTakeId);
  return ` · FX ${versions.findIndex((version) => version.id === id) + 1}`;
}
