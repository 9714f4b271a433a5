/** Something that was ordered earlier has come, and nobody waits for it any more. */
export interface LateArrival {
  what: "restyled clip" | "new face";
  file: string;
  /** Seconds of a video. */
  duration?: number;
}

/** A scene's late clip is told as a take. */
export interface LateArrivalEvent extends LateArrival {
  /** Of the film it was made for; null for one that was never saved. */
  projectPath: string | null;
  /** The scene in whose folder it lies. */
  sceneNumber?: number;
}
