import type { MusicTakeRecord, SfxTakeRecord } from "../compose/takes.ts";
import type { ImportedMedia } from "./imported-media.ts";
import type { Marker, Sequence } from "./timeline.ts";

/** The cut of a film and what plays in it, but for the takes: kept together, so that no clip is ever without its sound. */
export interface FilmCut<Time = Date> {
  sequences: readonly Sequence[];
  activeSequenceId: string | null;
  hasAutoAssembled: boolean;
  markers: readonly Marker[];
  videos: ImportedMedia[];
  audios: ImportedMedia[];
  /** Without those that are still being made. */
  musicTakes: MusicTakeRecord<Time>[];
  sfxTakes: SfxTakeRecord<Time>[];
}
