/*
 * Builds the menu of one timeline clip from the current sequence and selection, and turns each
 * choice into a call on the timeline store or, for effects, on the media bin store. Flags, colour
 * labels and transitions are changed inside recorded, while linking, detaching and moving call
 * their store actions directly. Handlers pass the clip's id on, so the store works on its own
 * current clip.
 */
import { isPicture } from "../../../common/edit/played-cut.ts";
import type { Clip, ColorLabel, Sequence, TransitionType } from "../../../common/edit/timeline.ts";
import { tellUser } from "../../kit/ask.tsx";
import { Menu, type MenuLine, type MenuLines } from "../../kit/menu.tsx";
import { useMediaBinStore } from "../../stores/media-bin.ts";
import { findClip } from "../../stores/timeline/sequences.ts";
import { useTimelineStore } from "../../stores/timeline.ts";
import { colorLabels, transitionNames, transitions } from "./clip-marks.ts";
import { clipsForEffects } from "./clips-for-effects.ts";
import { recorded } from "./steps.ts";
import { clipColorForTrack } from "./track-colours.ts";

/**
 * Holds only the id, so an open menu shows the clip as it is now and not as it was when the menu
 * opened.
 */
export interface OpenClipMenu {
  x: number;
  y: number;
  clipId: string;
}

/**
 * The function itself, not its result: each timeline() reads the state of that moment, without
 * subscribing a component.
 */
const timeline = useTimelineStore.getState;

export function ClipContextMenu({ x, y, clipId, onClose }: OpenClipMenu & { onClose: () => void }) {
  const sequence = useTimelineStore((state) => state.getActiveSequence());
  const selectedClipIds = useTimelineStore((state) => state.selectedClipIds);
  const clip = sequence && findClip(sequence, clipId);
  // The clip can vanish while its menu is open, or there may be no active sequence.
  if (!clip) return null;

  // Returns a handler, so nothing changes while the menu is drawn. The patch is fixed at drawing
  // time: for a clip whose flipped is undefined it holds true.
  const change = (patch: Partial<Clip>) => () => recorded(() => timeline().updateClip(clipId, patch));
  const isOnVideo = clip.trackId.startsWith("v");
  const canBlend = isPicture(clip, sequence.tracks.find(({ id }) => id === clip.trackId)!);
  // With three clips selected, a menu on one of them restyles the selection. On a fourth,
  // unselected clip it restyles that one alone.
  const isOneOfMany = selectedClipIds.length > 1 && selectedClipIds.includes(clipId);
  const toRestyle = clipsForEffects(sequence, isOneOfMany ? selectedClipIds : [clipId]);
  // Lines that don't apply are false and are filtered out below. The filter drops nothing but
  // false, hence Boolean around the ids: a missing id would otherwise leave undefined in the list.
  const links: (MenuLine | false)[] = [
    Boolean(clip.linkedAudioClipId || clip.linkedVideoClipId) && {
      label: "Unlink Audio",
      onChoose: () => timeline().unlinkAudio(clipId),
    },
    { label: "Link Audio and Video", onChoose: () => linkSelected(sequence, clip) },
    isOnVideo &&
      Boolean(clip.linkedAudioClipId) && {
        label: "Detach Audio",
        onChoose: () => timeline().detachAudio(clipId),
      },
  ];

  return (
    <Menu
      label="Clip"
      at={{ x, y }}
      onClose={onClose}
      lines={[
        ...links.filter((line) => line !== false),
        {
          label: "Flip Horizontal",
          icon: "ring",
          checked: clip.flipped ?? false,
          onChoose: change({ flipped: !clip.flipped }),
        },
        {
          label: clip.isDisabled ? "Enable Clip" : "Disable Clip",
          icon: "ring",
          checked: clip.isDisabled,
          onChoose: change({ isDisabled: !clip.isDisabled }),
        },
        "separator",
        {
          heading: "Move to Track",
          choices: sequence.tracks
            .filter(({ id }) => id !== clip.trackId)
            .map(({ id, name }) => ({
              label: name,
              colour: clipColorForTrack(id).clip,
              worded: true,
              // Keeps the start time: a clip at 12 s is still asked to begin at 12 s on the other
              // track.
              onChoose: () => timeline().moveClip(clipId, clip.timelineIn, id),
            })),
        },
        "separator",
        {
          heading: "Color Label",
          choices: [undefined, ...(Object.keys(colorLabels) as ColorLabel[])].map((colorLabel) => ({
            label: colorLabel ? colorLabel[0]!.toUpperCase() + colorLabel.slice(1) : "None",
            colour: colorLabel ? colorLabels[colorLabel] : "#4B5563",
            checked: clip.colorLabel === colorLabel,
            onChoose: change({ colorLabel }),
          })),
        },
        ...(canBlend ? transitionLines(clip) : []),
        "separator",
        {
          label: toRestyle.length > 1 ? `Apply Effect (${toRestyle.length} clips)` : "Apply Effect…",
          icon: "sparkle",
          // The list can be empty, and then the choice queues nothing.
          onChoose: () => toRestyle.length > 0 && useMediaBinStore.getState().queueEffectClips(toRestyle),
        },
      ]}
    />
  );
}

/** Only pictures have them: sounds have fades of their own. */
function transitionLines({ id, transitionIn }: Clip): MenuLines {
  // Null stands for no transition and serves the line that removes it.
  const choose = (type: TransitionType | null) => () =>
    recorded(() => timeline().setClipTransition(id, type, 1));
  return [
    "separator",
    { heading: "Transition In" },
    ...(Object.keys(transitions) as TransitionType[]).map((type) => ({
      label: transitionNames[type],
      icon: transitions[type].name,
      full: transitions[type].full,
      checked: transitionIn?.type === type,
      onChoose: choose(type),
    })),
    ...(transitionIn ? [{ label: "Remove Transition", icon: "close" as const, onChoose: choose(null) }] : []),
  ];
}

/** Links this clip and the other selected one, when one of them is a picture and the other a sound. */
function linkSelected({ tracks }: Sequence, clip: Clip): void {
  // The clip under the menu counts even if it isn't selected: with a picture selected, the menu of
  // a sound can link the two. The set keeps a clip that is both from counting twice.
  const selected = new Set([...timeline().selectedClipIds, clip.id]);
  // Sorts by the type of the track a clip lies on. The empty defaults are for the type checker, as
  // map gives two lists here.
  const [video = [], audio = []] = (["video", "audio"] as const).map((wanted) =>
    tracks.flatMap(({ type, clips }) => (type === wanted ? clips.filter(({ id }) => selected.has(id)) : [])),
  );
  // Exactly one of each, so the pair is never in doubt. Two pictures and one sound bring the hint
  // instead.
  if (video.length === 1 && audio.length === 1) timeline().linkAudioVideo(video[0]!.id, audio[0]!.id);
  else void tellUser("To link: Select a video clip and an audio clip, then use this menu on the video clip.");
}
