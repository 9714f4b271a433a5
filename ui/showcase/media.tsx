import { useState } from "react";
import { useStore } from "zustand";
import { Button, IconButton } from "../kit/button.tsx";
import { Checkbox } from "../kit/checkbox.tsx";
import { Picture } from "../kit/picture.tsx";
import { ClipFilmstrip, ClipThumbnail, ClipWaveform } from "../media/clip-media.tsx";
import { frameOf } from "../media/frame-of.ts";
import { MediaCard, MediaRow } from "../media/media-row.tsx";
import { createPlayback } from "../media/playback.ts";
import { Player } from "../media/player.tsx";
import type { Marks } from "../media/scrub-bar.tsx";
import { Transport } from "../media/transport.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

/** `showcase.html?video=/path/to/it.mp4` plays it. */
const video = new URLSearchParams(location.search).get("video") ?? undefined;

export function Media() {
  const [playback] = useState(createPlayback);
  const isPlaying = useStore(playback, (state) => state.isPlaying);
  const [marks, setMarks] = useState<Marks>({ in: 1, out: 3 });
  const [frame, setFrame] = useState("");
  const [chosen, setChosen] = useState(1);
  return (
    <>
      <Shown title="Players">
        <div style={{ height: 240 }}>
          <Player
            label="Monitor"
            path={video}
            playback={playback}
            marks={marks}
            onMark={setMarks}
            stands="top"
            restsAfter={2}
          >
            {!video && "Nothing plays"}
          </Player>
        </div>
        <div className="row">
          <Button
            icon="camera"
            disabled={isPlaying || !video}
            onClick={() => setFrame(frameOf(playback.getState().video!).imageData)}
          >
            Capture
          </Button>
          {frame && (
            <Picture path={`data:image/jpeg;base64,${frame}`} alt="Captured" style={{ height: 32 }} />
          )}
        </div>
        <div style={{ height: 150 }}>
          <Player label="Audition" path={video} controls="row" keys={false} />
        </div>
        <div style={{ height: 180 }}>
          <Player label="Review" path={video} controls="times" sign canMute keys={false} />
        </div>
        <div style={{ height: 100 }}>
          <Player label="Lost" path="/nowhere.mp4" keys={false} />
        </div>
      </Shown>

      <Shown title="Monitor" wide>
        <CuttingMonitor />
      </Shown>

      <Shown title="Clips">
        <div role="group" aria-label="Clips" style={{ display: "grid", gap: 8 }}>
          <div style={{ width: 92 }}>
            <ClipThumbnail filePath={video} />
          </div>
          <div style={{ position: "relative", height: 58 }}>
            <ClipFilmstrip filePath={video} sourceIn={1} sourceOut={3} width={260} />
          </div>
          <div style={{ position: "relative", height: 40, color: "var(--speech-wave)" }}>
            <ClipWaveform filePath={video} sourceIn={0} sourceOut={6} width={260} height={40} />
          </div>
        </div>
      </Shown>

      <Shown title="Rows">
        <div>
          {[3, 2, 1].map((take) => (
            <MediaRow
              key={take}
              title={`Take ${take}`}
              lines={[take !== 1 && <i key="said">“{longName}”</i>, "22:41"]}
              video={video}
              picture={video ? undefined : sunset}
              duration={take * 8}
              rating={["red", "yellow", "green"][take - 1]}
              isCurrent={chosen === take}
              onPress={() => setChosen(take)}
              quietTools
              tools={<IconButton icon="close" size="small" label="Delete take" />}
            />
          ))}
          <MediaRow
            title={longName}
            lines={["MARA: Ilse Marrow · JON: Tobin Harrack", "Dec 28, 2026 · 0:12"]}
            tools={
              <Button size="small" icon="play">
                Watch
              </Button>
            }
          />
          <MediaRow
            size="medium"
            lead={<Checkbox aria-label="Harbour" checked onChange={() => {}} />}
            title={longName}
            lines={["★ Currently selected"]}
            picture={sunset}
            tools={<IconButton icon="trash" label="Delete" />}
          />
        </div>
        <div style={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: 8 }}>
          <MediaCard
            title="Ilse Marrow"
            lines={["34 · Female · White"]}
            picture={sunset}
            aspect={1}
            caption="Cinematic"
            tools={<IconButton icon="star" size="small" full label="Favourite" />}
            onPress={() => {}}
          />
          <MediaCard title={longName} lines={[longName]} aspect={1} caption={longName} onPress={() => {}} />
        </div>
      </Shown>
    </>
  );
}

/** As SOURCE and PROGRAM are put together. */
function CuttingMonitor() {
  const [playback] = useState(createPlayback);
  const [marks, setMarks] = useState<Marks>({ in: 1, out: 4 });
  return (
    <div data-neutral>
      <div style={{ height: 250 }}>
        <Player label="Source" path={video} playback={playback} controls="none" keys={false} />
      </div>
      <Transport {...useStore(playback)} disabled={!video} marks={marks} onClearMarks={() => setMarks({})} />
    </div>
  );
}
