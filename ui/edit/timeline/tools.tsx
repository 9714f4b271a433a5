import type { TrackType } from "../../../common/edit/timeline.ts";
import { shownAccelerator } from "../../kit/accelerators.ts";
import { Button, IconButton } from "../../kit/button.tsx";
import { Icon, type IconName } from "../../kit/icon.tsx";
import { Menu, type MenuLine } from "../../kit/menu.tsx";
import { useOpener } from "../../kit/opener.ts";
import { Slider } from "../../kit/slider.tsx";
import { type TimelineTool, useTimelineStore } from "../../stores/timeline.ts";
import { fitTimeline } from "./keys.ts";
import { extentOf } from "./measures.ts";
import { PlayheadTime } from "./playhead.tsx";
import { recorded } from "./steps.ts";
import styles from "./timeline.module.css";

const timeline = useTimelineStore.getState;

const tools: Record<TimelineTool, { icon: IconName; name: string; tip: string }> = {
  select: { icon: "select", name: "Select", tip: "Select (A)" },
  blade: { icon: "blade", name: "Razor", tip: "Razor / Blade (B or C)" },
  trim: { icon: "trim", name: "Trim", tip: "Trim (T)" },
};

/** Above the lanes: what the hand holds, and where the film stands. */
export function ToolRow() {
  const tool = useTimelineStore((state) => tools[state.activeTool]);
  const zoom = useTimelineStore((state) => Math.round(state.zoom));
  return (
    <div className={styles.bar}>
      <span className={styles.tool}>
        <Icon name={tool.icon} size={14} />
        <b>{tool.name}</b>
      </span>
      <SnapButton tip="Toggle Snap (S)" words={() => "S"} />
      <PlayheadTime />
      <span className={styles.push} />
      <Zoom out="Zoom out (-)" slider="Zoom" in="Zoom in (=)" range={[5, 300]} />
      <span className={styles.number}>{zoom}</span>
    </div>
  );
}

/** Below the lanes. */
export function BottomBar() {
  const activeTool = useTimelineStore((state) => state.activeTool);
  return (
    <div className={styles.bar} data-bottom="">
      <AddTrack />
      <span className={styles.group}>
        {(Object.keys(tools) as TimelineTool[]).map((tool) => (
          <IconButton
            key={tool}
            size="small"
            icon={tools[tool].icon}
            label={tools[tool].tip}
            aria-pressed={tool === activeTool}
            onClick={() => timeline().setActiveTool(tool)}
          />
        ))}
      </span>
      <SnapButton tip="Toggle snap (N)" words={(isOn) => (isOn ? "ON" : "OFF")} />
      <Summary />
      <Zoom
        out={`Zoom out (${shownAccelerator("mod+-")})`}
        slider="Zoom slider"
        in={`Zoom in (${shownAccelerator("mod+=")})`}
        range={[10, 200]}
      />
      <IconButton size="small" icon="fit" label="Fit all (Shift+Z)" onClick={fitTimeline} />
    </div>
  );
}

function Summary() {
  const summary = useTimelineStore(({ getActiveSequence, playheadPosition }) => {
    const sequence = getActiveSequence();
    if (!sequence) return "No sequence selected";
    const { name, tracks, frameRate, resolution } = sequence;
    const clips = tracks.reduce((count, track) => count + track.clips.length, 0);
    const extent = Math.floor(extentOf(sequence, playheadPosition));
    return `Sequence: ${name} · ${clips} clips · ${extent}s · ${frameRate}fps · ${resolution.height}p`;
  });
  return <span className={styles.summary}>{summary}</span>;
}

function SnapButton({ tip, words }: { tip: string; words: (isOn: boolean) => string }) {
  const isOn = useTimelineStore((state) => state.snapEnabled);
  return (
    <button
      type="button"
      className={styles.snap}
      aria-label={tip}
      aria-pressed={isOn}
      data-tip={tip}
      onClick={() => timeline().toggleSnap()}
    >
      <Icon name="magnet" size={14} />
      {words(isOn)}
    </button>
  );
}

function Zoom({
  range: [least, most],
  ...tips
}: {
  out: string;
  slider: string;
  in: string;
  range: readonly [least: number, most: number];
}) {
  const zoom = useTimelineStore((state) => Math.round(state.zoom));
  const by = (step: number) => () => timeline().setZoom(timeline().zoom + step);
  return (
    <>
      <IconButton size="small" icon="minus" label={tips.out} onClick={by(-10)} />
      <span className={styles.zoom}>
        <Slider
          quiet
          aria-label={tips.slider}
          data-tip={tips.slider}
          min={least}
          max={most}
          step={1}
          value={zoom}
          onChange={(zoom) => timeline().setZoom(zoom)}
        />
      </span>
      <IconButton size="small" icon="plus" label={tips.in} onClick={by(10)} />
    </>
  );
}

function AddTrack() {
  const { open, press, close } = useOpener("menu");
  return (
    <>
      <Button {...press} size="small" data-tip="Add Track">
        + Track
      </Button>
      {open && (
        <Menu
          label="Tracks"
          at={open.at}
          focus={open.byKey ? "first" : "menu"}
          lines={trackLines()}
          onClose={close}
        />
      )}
    </>
  );
}

function trackLines(): MenuLine[] {
  const { getActiveSequence, addVideoTrack, addAudioTrack, removeVideoTrack, removeAudioTrack } = timeline();
  const tracks = getActiveSequence()?.tracks ?? [];
  const removing = (label: string, type: TrackType, remove: (id: string) => void): MenuLine[] => {
    const [last, ...others] = tracks.filter((track) => track.type === type).toReversed();
    return last && others.length > 0 ? [{ label, onChoose: () => remove(last.id) }] : [];
  };
  return [
    { label: "+ Video Track", onChoose: () => recorded(addVideoTrack) },
    { label: "+ Audio Track", onChoose: () => recorded(addAudioTrack) },
    ...removing("− Remove Video", "video", removeVideoTrack),
    ...removing("− Remove Audio", "audio", removeAudioTrack),
  ];
}
