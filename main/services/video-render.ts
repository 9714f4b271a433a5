/** A finished clip. Every video engine answers with one; what only some engines tell is optional. */
export interface VideoRenderResult {
  videoPath: string;
  durationSeconds: number;
  /** Where the engine keeps the clip. */
  videoUrl?: string;
  segmentCount?: number;
  segmentPaths?: string[];
  /** The engine's own number of the job. */
  requestId?: string;
}
