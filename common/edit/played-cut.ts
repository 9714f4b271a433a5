import { noTime, type Span, takeFree } from "./spans.ts";
import type { Clip, Sequence, Track, Transition } from "./timeline.ts";

/** What of a sequence is seen and heard, in order of time. The monitor plays these lists and the export makes a file of
 *  them, so that the film is what was seen. Where no picture lies it is black. */
export interface PlayedCut {
  clips: PlayedClip[];
  sounds: PlayedSound[];
}

/** A stretch of a file, in seconds, and where in the film it begins. */
interface Piece {
  /** The clip it belongs to; one that is partly covered gives several pieces. */
  clipId: string;
  filePath: string;
  sourceIn: number;
  sourceOut: number;
  at: number;
}

export interface PlayedClip extends Piece {
  flipped: boolean;
  /** How it comes over the picture before it, which plays on below for as long. */
  transition?: Transition;
}

export interface PlayedSound extends Piece {
  /** Percent. */
  volume: number;
  /** Seconds, within the piece. Both may reach over all of it, and then both count. */
  fadeIn: number;
  fadeOut: number;
}

/** `fileOf` gives the file that a clip plays. A clip without one covers nothing. */
export function playedCut(sequence: Sequence, fileOf: (clip: Clip) => string | null | undefined): PlayedCut {
  const isSoloed = sequence.tracks.some((track) => track.isSoloed);
  const clips: PlayedClip[] = [];
  const sounds: PlayedSound[] = [];
  /** Where a picture is seen already, from the top track down. */
  const covered: Span[] = [];

  for (const track of sequence.tracks.toReversed()) {
    const isSeen = showsPictures(track);
    const isHeard = !track.isMuted && (track.isSoloed || !isSoloed);
    /** Where a take or a video of this track speaks already. */
    const spoken: Span[] = [];
    // The last clip of the list lies on top.
    for (const clip of track.clips.toReversed()) {
      const shows = isSeen && isPicture(clip, track);
      const sounding = isHeard && (clip.sourceType === "audio" || isFilmedSound(clip, track));
      const whole = { from: Math.max(0, clip.timelineIn), to: clip.timelineOut };
      const plays = (shows || sounding) && !clip.isDisabled && whole.to - whole.from > noTime;
      const filePath = plays && fileOf(clip);
      if (!filePath) continue;
      if (shows) {
        for (const span of takeFree(covered, whole)) {
          const { flipped = false, transitionIn } = clip;
          const transition = transitionIn && span.from === clip.timelineIn && within(transitionIn, span);
          clips.push({ ...pieceOf(clip, filePath, span), flipped, ...(transition && { transition }) });
        }
      }
      if (sounding) {
        const volume = (clip.volume * (track.volume ?? 100)) / 100;
        for (const span of clip.sourceType === "audio" ? [whole] : takeFree(spoken, whole)) {
          const longest = span.to - span.from;
          const fadeIn = span.from - whole.from <= noTime ? Math.min(clip.fadeIn, longest) : 0;
          const fadeOut = whole.to - span.to <= noTime ? Math.min(clip.fadeOut, longest) : 0;
          sounds.push({ ...pieceOf(clip, filePath, span), volume, fadeIn, fadeOut });
        }
      }
    }
  }
  const inTime = (one: Piece, other: Piece) => one.at - other.at;
  return { clips: clips.sort(inTime), sounds: sounds.sort(inTime) };
}

function within({ type, duration }: Transition, { from, to }: Span): Transition {
  return { type, duration: Math.min(duration, to - from) };
}

/** The film ends with its last picture or sound. */
export function lengthOfCut({ clips, sounds }: PlayedCut): number {
  return [...clips, ...sounds].reduce((end, piece) => Math.max(end, endOf(piece)), 0);
}

export function endOf({ at, sourceIn, sourceOut }: Pick<Piece, "at" | "sourceIn" | "sourceOut">): number {
  return at + sourceOut - sourceIn;
}

/** Where the last picture ends; 0 without any. */
export function endOfPictures({ tracks }: Sequence): number {
  const seen = tracks.flatMap((track) =>
    showsPictures(track) ? track.clips.filter((clip) => isPicture(clip, track) && !clip.isDisabled) : [],
  );
  return seen.reduce((end, { timelineOut }) => Math.max(end, timelineOut), 0);
}

function showsPictures({ type, isVisible, isMuted }: Track): boolean {
  return type === "video" && isVisible !== false && !isMuted;
}

export function isPicture(clip: Clip, track: Track): boolean {
  return track.type === "video" && isFilmed(clip) && !clip.linkedVideoClipId;
}

/** What was heard where a picture was filmed. It is a clip of its own and stays one wherever it is moved. */
export function isFilmedSound(clip: Clip, track: Track): boolean {
  const isOnItsOwn = track.type === "audio" && !clip.linkedAudioClipId;
  return isFilmed(clip) && (isOnItsOwn || Boolean(clip.linkedVideoClipId));
}

function isFilmed({ sourceType }: Clip): boolean {
  return sourceType === "take" || sourceType === "imported_video";
}

/** A clip plays at normal speed for as long as it lies there, whatever its out point says. */
function pieceOf(clip: Clip, filePath: string, { from, to }: Span): Piece {
  const sourceIn = clip.sourceIn + from - clip.timelineIn;
  return { clipId: clip.id, filePath, sourceIn, sourceOut: sourceIn + to - from, at: from };
}
