/** How far a batch of pictures is. */
export interface PhaseMessageEvent {
  phase: "uploading" | "generating" | "done" | "error";
  message: string;
  /** What the pictures will lack, from the moment when that is known. */
  warning?: string;
}
