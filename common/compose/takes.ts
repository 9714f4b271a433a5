/** What was composed for the film. `Time` is a `Date` in the window's stores and ISO text on disk. */
export interface MusicTakeRecord<Time = Date> {
  id: string;
  type: CompositionType;
  mood: string[];
  genre: string[];
  /** Seconds asked for. */
  duration: number;
  aiDescription: string;
  /** Null while it is being made. */
  audioPath: string | null;
  rating: "green" | "yellow" | "red" | null;
  createdAt: Time;
  sceneNumbers: number[];
}

export type CompositionType = "score" | "song" | "sfx";

export interface SfxTakeRecord<Time = Date> {
  id: string;
  description: string;
  duration: number;
  looping: boolean;
  /** Null while it is being made. */
  audioPath: string | null;
  createdAt: Time;
}
