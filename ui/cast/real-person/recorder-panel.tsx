/*
 * Records a voice and lets the person hear what became of it. The panel shows one of three views
 * by the recorder's phase: a start button while idle, a running clock with level bars while
 * recording, and the take with playback and a line to try when done. All of them work on the
 * recorder and player that the creation holds, so it is the recorder's phase, not state kept here,
 * that moves the panel on. The clock text made here also serves the review step.
 */
import { useEffect, useRef } from "react";
import { clockTime } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { usePlaying } from "../../sound/player.ts";
import { type Recorder, useRecording } from "../../sound/recorder.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { Waveform } from "../../sound/waveform.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { TryLine } from "../voice/try-line.tsx";
import voiceStyles from "../voice/voice.module.css";
import { ChosenMark } from "./chosen-mark.tsx";
import { hearClonedVoice, startVoiceRecording, takeName } from "./own-voice.ts";
import styles from "./wizard.module.css";

/** Fewer are taken as well. */
const bestSeconds = 30;

export function RecorderPanel() {
  const { creation } = useCreationPanel();
  // At 12 seconds the hint asks for 18 more, and from 30 on it is gone. Stopping is possible
  // before that.
  const { phase, seconds } = useRecording(creation.recorder);
  function start() {
    // Whatever is playing stops first, as the microphone could pick it up otherwise.
    creation.player.stop();
    void startVoiceRecording(creation.recorder);
  }
  return (
    <section className={styles.recorder} data-recording={phase === "recording" ? "" : undefined}>
      <h3>RECORD YOUR VOICE</h3>
      {phase === "idle" && (
        <Button size="large" onClick={start}>
          <span className={styles.dot} />
          Start Recording
        </Button>
      )}
      {phase === "recording" && (
        <>
          <p className={styles.recording}>
            <span className={styles.dot} />
            RECORDING <b>{timeOf(seconds)}</b>
          </p>
          <Levels recorder={creation.recorder} />
          {seconds < bestSeconds && <small>{bestSeconds - seconds}s more needed for best quality</small>}
          <Button size="large" icon="stop" onClick={creation.recorder.stop}>
            Stop Recording
          </Button>
        </>
      )}
      {phase === "done" && <Take />}
    </section>
  );
}

/** Moves with the voice, past React. */
function Levels({ recorder }: { recorder: Recorder }) {
  const meter = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Each frame asks for the next one and keeps its id in the same variable, so the cleanup
    // cancels the frame that is pending now, not the first one.
    let frame = requestAnimationFrame(function follow() {
      // The bars are counted in the DOM, so the number of levels asked for follows the number of
      // elements rendered below.
      const bars = meter.current!.children as HTMLCollectionOf<HTMLElement>;
      recorder.levels(bars.length).forEach((level, index) => {
        // A level becomes a percentage with a floor of 8: 0.5 gives 50%, while 0.03 would give 3%
        // and is drawn as 8%, so a bar stays visible in silence.
        bars[index]!.style.height = `${Math.max(8, level * 100)}%`;
      });
      frame = requestAnimationFrame(follow);
    });
    return () => cancelAnimationFrame(frame);
  }, [recorder]);
  return (
    <div ref={meter} className={styles.levels} aria-hidden>
      {Array.from({ length: 52 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change places.
        <i key={index} />
      ))}
    </div>
  );
}

/**
 * The button is disabled while there is no take, which is why its handler may use the take
 * unchecked. Button, waveform and player must share one take name, or the button would not show
 * that its own sound is playing.
 */
function Take() {
  const { creation } = useCreationPanel();
  const { player, recorder } = creation;
  const { take, seconds } = useRecording(recorder);
  const playing = usePlaying(player);
  return (
    <>
      <p>Recording captured · {timeOf(seconds)}</p>
      <div className={voiceStyles.accepted}>
        <VoiceButton
          label="recording"
          isPlaying={playing === takeName}
          disabled={!take}
          onPress={() =>
            void player
              .toggle(takeName, take!)
              .catch((error) => console.warn("[voice] The recording can't be played:", error))
          }
        />
        <Waveform voice={takeName} player={player} sound={takeName} />
        <small>{timeOf(seconds)}</small>
        <Button
          size="small"
          icon="refresh"
          onClick={() => {
            // The take may still be playing, so the player stops before the recorder is reset.
            player.stop();
            recorder.reset();
          }}
        >
          Re-record
        </Button>
        <ChosenMark kind="recording" />
      </div>
      <div className={styles.hear}>
        <h3>Hear Your AI Voice</h3>
        <TryLine
          read={hearClonedVoice}
          label="Type any line from your script. Your cloned voice will speak it."
          placeholder="Type any line to hear your voice read it…"
          button="Hear It"
        />
      </div>
    </>
  );
}

/** "00:07" */
export function timeOf(seconds: number): string {
  // Zeros fill the left side up to five characters: "0:07" becomes "00:07", and a text of five or
  // more stays as it is.
  return clockTime(seconds).padStart(5, "0");
}
