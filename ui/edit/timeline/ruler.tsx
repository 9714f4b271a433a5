import { type CSSProperties, useState } from "react";
import { Menu } from "../../kit/menu.tsx";
import { useTimelineStore } from "../../stores/timeline.ts";
import { rulerStep } from "./measures.ts";
import { PlayheadGrip } from "./playhead.tsx";
import styles from "./timeline.module.css";
import { useTimelineView } from "./view.ts";

/** The seconds above the lanes, as far as they are in sight, with the markers and the playhead's grip. */
export function Ruler({ extent }: { extent: number }) {
  const zoom = useTimelineStore((state) => state.zoom);
  const step = rulerStep(zoom);
  const from = useTimelineView((view) => Math.max(0, Math.floor(view.from / step)));
  const to = useTimelineView((view) => Math.floor(Math.min(extent, view.to) / step));
  return (
    <div
      className={styles.ruler}
      data-zone="ruler"
      data-far={step === 30 || undefined}
      style={{ "--px": zoom } as CSSProperties}
    >
      {Array.from({ length: Math.max(0, to - from + 1) }, (_, index) => (from + index) * step).map(
        (second) => (
          <span key={second} style={{ "--at": second } as CSSProperties}>{`${second}s`}</span>
        ),
      )}
      <Markers />
      <PlayheadGrip />
    </div>
  );
}

function Markers() {
  const markers = useTimelineStore((state) => state.markers);
  const [open, setOpen] = useState<{ id: string; x: number; y: number }>();
  return (
    <>
      {markers.map(({ id, time, label, color }) => (
        <i
          key={id}
          className={styles.marker}
          data-zone="marker"
          data-time={time}
          data-tip={label || undefined}
          style={{ "--at": time, background: color } as CSSProperties}
          onContextMenu={(event) => {
            event.preventDefault();
            setOpen({ id, x: event.clientX, y: event.clientY });
          }}
        />
      ))}
      {open && (
        <Menu
          label="Marker"
          at={open}
          lines={[
            {
              label: "Remove Marker",
              icon: "trash",
              onChoose: () => useTimelineStore.getState().removeMarker(open.id),
            },
          ]}
          onClose={() => setOpen(undefined)}
        />
      )}
    </>
  );
}
