import { nearestFrame } from "../../../common/edit/frames.ts";
import type { Clip, Sequence, Track } from "../../../common/edit/timeline.ts";
import { addsToChoice, isRightClickOfMac } from "../../kit/clicks.ts";
import { followPointer, type Pull } from "../../kit/follow-pointer.ts";
import { partnerOf } from "../../stores/timeline/linking.ts";
import { lockOf } from "../../stores/timeline/locks.ts";
import { findClip } from "../../stores/timeline/sequences.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { useProgram } from "../program.ts";
import { maxTrackHeight, minTrackHeight, trackHeight } from "./measures.ts";
import { clipsBeside, snapMoved } from "./snapping.ts";
import { recorded } from "./steps.ts";
import { foldTracks, followOverLanes, secondsAt, timeAt, trackFolds, useTimelineView } from "./view.ts";

type Press = Pick<PointerEvent, "button" | "clientX" | "clientY" | "ctrlKey" | "metaKey" | "target">;

const timeline = useTimelineStore.getState;

/** What a press on the timeline begins. The elements say by the names of their zones what they are for. */
export function pressTimeline(press: Press): void {
  const target = press.target as HTMLElement;
  const zone = target.dataset.zone;
  const clip = clipAt(target);
  if (press.button !== 0 || isRightClickOfMac(press)) return;
  if (zone === "playhead" || zone === "ruler") scrub(press);
  else if (zone === "marker") timeline().setPlayheadPosition(Number(target.dataset.time));
  else if (zone === "track-height") pullTrackHeight(press, target.dataset.track!);
  else if (!clip) {
    if (target.closest("[data-lane]"))
      click(press, () => timeline().setPlayheadPosition(nearestFrame(timeAt(press.clientX))));
  } else if (lightLockOf(clip)) return;
  else if (zone === "trim-left" || zone === "trim-right") trim(press, clip, zone);
  else if (zone === "fade-in" || zone === "fade-out") pullFade(press, clip, zone);
  else if (zone === "volume") pullVolume(press, clip);
  else if (timeline().activeTool === "blade")
    click(press, () => timeline().bladeClip(clip.id, razorAt(press.clientX)));
  else if (timeline().activeTool === "select") trackClipDragMove(press, clip);
}

/** Where the razor would cut: it snaps to the playhead. */
export function razorAt(clientX: number): number {
  const { snapEnabled, playheadPosition, zoom } = timeline();
  const time = timeAt(clientX);
  return nearestFrame(snapEnabled && Math.abs(time - playheadPosition) < 8 / zoom ? playheadPosition : time);
}

export function clipAt(target: EventTarget): Clip | undefined {
  const sequence = timeline().getActiveSequence();
  const element = (target as Element).closest<HTMLElement>("[data-clip]");
  return sequence && findClip(sequence, element?.dataset.clip);
}

/** Whoever takes hold of a locked clip is shown what holds it. */
export function lightLockOf(clip: Clip): boolean {
  const lock = lockOf(timeline().getActiveSequence()!, clip);
  if (lock) timeline().lightLock(lock);
  return lock !== undefined;
}

/** A pressed pointer leads a clip over others without looking at them, and a locked one offers nothing to take hold of. */
export function pointAt({ target, buttons }: Pick<PointerEvent, "target" | "buttons">): void {
  if (buttons !== 0) return;
  const clip = clipAt(target!);
  const isFree = clip && !lockOf(timeline().getActiveSequence()!, clip);
  useTimelineView.setState({ pointedClipId: isFree ? clip.id : null });
}

/** Pixels. Also in a simple press the pointer moves a little; only beyond this it is a drag. */
const tremble = 3;

function click(press: Press, act: () => void): void {
  let isStill = true;
  followPointer(
    press,
    (_, x, y) => {
      if (Math.hypot(x, y) > tremble) isStill = false;
    },
    () => isStill && act(),
  );
}

function scrub(press: Press): void {
  const show = ({ clientX }: Pick<PointerEvent, "clientX">) =>
    timeline().setPlayheadPosition(nearestFrame(timeAt(clientX)));
  useProgram.getState().hold(true);
  show(press);
  followOverLanes(press, show, () => useProgram.getState().hold(false));
}

function pullTrackHeight(press: Press, trackId: string): void {
  const track = timeline()
    .getActiveSequence()!
    .tracks.find(({ id }) => id === trackId)!;
  const { expandedTracks, heights } = trackFolds();
  const height = trackHeight(track, expandedTracks.has(trackId), heights[trackId]);
  followPointer(press, (_, _x, y) => {
    const pulled = Math.min(maxTrackHeight, Math.max(minTrackHeight, height + y));
    foldTracks({ heights: { ...trackFolds().heights, [trackId]: pulled } });
  });
}

/** Everything from the press to the release is one step. It ends when another film is opened meanwhile, or the drag is
 *  given up. */
function hold(
  press: Press,
  clip: Clip,
  pull: (seconds: number, y: number) => void,
  letGo: () => void = () => {},
): void {
  const grasped = secondsAt(press.clientX);
  const isMine = () => timeline().gestureStart !== null;
  let heldClipIds: string[] | undefined;
  timeline().beginGesture();
  const follow: Pull = (_, x, y) => {
    if (!isMine()) return end();
    if (!heldClipIds) {
      if (Math.hypot(x, y) <= tremble) return;
      heldClipIds = [clip.id, clip.linkedAudioClipId ?? clip.linkedVideoClipId ?? ""];
      useTimelineView.setState({ heldClipIds });
    }
    // The lanes may have been scrolled or zoomed under the pointer.
    recorded(() => pull(secondsAt(press.clientX + x) - grasped, y));
  };
  const end = followOverLanes(press, follow, () => {
    useTimelineView.setState({ heldClipIds: [], snapLine: null });
    if (!isMine()) return;
    timeline().endGesture();
    letGo();
  });
}

/** Only the pressed clip moves, whatever else is selected. Its sound goes along. */
function trackClipDragMove(press: Press, clip: Clip): void {
  const { selectedClipIds, selectClip, getActiveSequence } = timeline();
  const isAdded = addsToChoice(press);
  if (isAdded || !selectedClipIds.includes(clip.id)) selectClip(clip.id, isAdded);

  const sequence = getActiveSequence()!;
  const beside = clipsBeside(sequence, clip);
  const trackAt = tracksOnScreen(sequence);
  const length = clip.timelineOut - clip.timelineIn;

  hold(
    press,
    clip,
    (seconds, y) => {
      const { snapEnabled, playheadPosition: playhead, moveClip, zoom } = timeline();
      const wanted = Math.max(0, clip.timelineIn + seconds);
      const start = snapEnabled ? snapMoved(wanted, length, { playhead, beside, reach: 8 / zoom }) : wanted;
      showSnap(start === wanted ? null : start);
      const track = Math.abs(y) > strayed ? trackAt(press.clientY + y) : undefined;
      if (track?.isLocked) timeline().lightLock(track.id);
      moveClip(clip.id, start, track && !track.isLocked ? track.id : clip.trackId);
    },
    () => selectClip(clip.id, isAdded),
  );
}

/** Pixels, half a folded track. A hand that pulls a clip along its track doesn't keep to a line. */
const strayed = 14;

/** Answers the track at a height of the window, or the nearest. */
function tracksOnScreen({ tracks }: Sequence): (clientY: number) => Track {
  const lowerEdges = [...document.querySelectorAll("[data-lane]")].map(
    (lane) => lane.getBoundingClientRect().bottom,
  );
  return (clientY) => tracks[lowerEdges.findIndex((edge) => clientY < edge)] ?? tracks.at(-1)!;
}

let snapRest: ReturnType<typeof setTimeout> | undefined;

function showSnap(snapLine: number | null): void {
  clearTimeout(snapRest);
  useTimelineView.setState({ snapLine });
  if (snapLine !== null) snapRest = setTimeout(() => useTimelineView.setState({ snapLine: null }), 500);
}

const shortestClip = 0.1;

/** A picture and its sound are cut by the same length, wherever either of them lies, so that they stay in step. */
function trim(press: Press, clip: Clip, zone: "trim-left" | "trim-right"): void {
  const partner = partnerOf(timeline().getActiveSequence()!, clip);
  const both = partner ? [clip, partner] : [clip];
  const least = (measure: (each: Clip) => number) => Math.min(...both.map(measure));
  // A cut may have left less than that already.
  const spare = Math.max(0, least((each) => each.timelineOut - each.timelineIn) - shortestClip);
  // A sound may begin before the film does already.
  const room = Math.max(
    0,
    least((each) => each.timelineIn),
  );

  hold(press, clip, (seconds) => {
    const change =
      zone === "trim-left" ? Math.min(spare, Math.max(-room, seconds)) : Math.max(-spare, seconds);
    // Before its first picture a clip has nothing more to show.
    const sourceChange = Math.max(-least((each) => each.sourceIn), change);
    for (const { id, timelineIn, timelineOut, sourceIn, sourceOut } of both) {
      timeline().updateClip(
        id,
        zone === "trim-left"
          ? { timelineIn: timelineIn + change, sourceIn: sourceIn + sourceChange }
          : { timelineOut: timelineOut + change, sourceOut: sourceOut + change },
      );
    }
  });
}

function pullFade(press: Press, clip: Clip, zone: "fade-in" | "fade-out"): void {
  const longest = (clip.timelineOut - clip.timelineIn) / 2;
  const within = (seconds: number) => Math.min(longest, Math.max(0, seconds));
  hold(press, clip, (seconds) =>
    timeline().updateClip(
      clip.id,
      zone === "fade-in"
        ? { fadeIn: within(clip.fadeIn + seconds) }
        : { fadeOut: within(clip.fadeOut - seconds) },
    ),
  );
}

function pullVolume(press: Press, clip: Clip): void {
  const { volume = 100 } = clip;
  hold(press, clip, (_, y) =>
    timeline().updateClip(clip.id, { volume: Math.round(Math.min(200, Math.max(0, volume - 2 * y))) }),
  );
}
