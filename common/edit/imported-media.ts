/** A video or a sound that was brought into the film's cut. */
export interface ImportedMedia {
  id: string;
  name: string;
  filePath: string;
  /** Seconds; 0 when unknown. */
  duration: number;
  /** Bytes. */
  fileSize: number;
  importedAt: string;
}
