/** A cut of the film: tracks one above the other, with clips lying on them. All times are seconds.
 *  Tracks and clips are never changed in place: undo and the redraw of the timeline compare the records. */
export interface Sequence {
  id: string;
  name: string;
  /** The scene it was assembled for. */
  sceneId?: number;
  /** The one sequence that can't be deleted. */
  isMaster: boolean;
  tracks: readonly Track[];
  /** Not maintained: the end of the last clip tells how long a sequence is. */
  duration: number;
  frameRate: number;
  resolution: { width: number; height: number };
  createdAt: string;
  modifiedAt: string;
}

/** `v1`, `a1` and so on name the same track in every sequence. */
export interface Track {
  id: string;
  name: string;
  type: TrackType;
  /** In the order they were laid, not in order of time. Only music and effects lie over each other, and clips
   *  that are being dragged over all others. */
  clips: readonly Clip[];
  isMuted: boolean;
  isLocked: boolean;
  isSoloed: boolean;
  /** Video tracks only; a track is hidden when this is false. */
  isVisible?: boolean;
  /** Audio tracks only, in percent. */
  volume?: number;
}

export type TrackType = "video" | "audio";

export interface Clip {
  id: string;
  sourceType: ClipSourceType;
  /** The id of the take, the imported video or the sequence that plays. A sound names its file, and its id only while
   *  it is being made. */
  sourceId: string;
  trackId: string;
  timelineIn: number;
  timelineOut: number;
  /** The part of the source that plays. */
  sourceIn: number;
  sourceOut: number;
  /** Percent, up to 200. */
  volume: number;
  fadeIn: number;
  fadeOut: number;
  name: string;
  /** A disabled clip is neither seen nor heard. */
  isDisabled: boolean;
  /** On a picture: the clip that is its sound. Its own file is silent. */
  linkedAudioClipId?: string;
  /** On that sound: the picture it belongs to. */
  linkedVideoClipId?: string;
  /** How a picture comes in. */
  transitionIn?: Transition;
  colorLabel?: ColorLabel;
  /** Mirrored from left to right. */
  flipped?: boolean;
}

export interface Transition {
  type: TransitionType;
  /** Seconds. */
  duration: number;
}

export type ClipSourceType = "take" | "imported_video" | "nested_sequence" | "audio";
export type TransitionType = "cross_dissolve" | "fade_black" | "fade_white" | "dip_white";
export type ColorLabel = "red" | "green" | "blue" | "yellow" | "purple";

/** A clip about to be laid on a track, which gives it its id. */
export type NewClip = Omit<Clip, "id" | GivenWhenLaid | "linkedAudioClipId" | "linkedVideoClipId"> &
  Partial<Pick<Clip, GivenWhenLaid>>;
type GivenWhenLaid = "trackId" | "volume" | "fadeIn" | "fadeOut";

export interface Marker {
  id: string;
  time: number;
  label: string;
  color: string;
}
