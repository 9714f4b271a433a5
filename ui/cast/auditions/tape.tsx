import { useEffect, useState } from "react";
import { realPath } from "../../../common/takes.ts";
import { clockTime } from "../../../common/words.ts";
import { IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Player } from "../../media/player.tsx";
import { ScrubBar } from "../../media/scrub-bar.tsx";
import { type Audition, useCastStore } from "../../stores/cast.ts";
import styles from "./tape.module.css";

/** Plays as soon as it is shown. */
export function AuditionTape({ audition }: { audition: Audition }) {
  const { videoPath } = audition;
  if (!realPath(videoPath)) return <TapeWithoutFilm audition={audition} />;
  return (
    <div className={styles.tape}>
      <Player label="Audition" path={videoPath} controls="row" autoPlay />
    </div>
  );
}

/** Some auditions of older films are only known by who played in them, and for how long. */
function TapeWithoutFilm({ audition }: { audition: Audition }) {
  const { roleAssignments, duration = 0 } = audition;
  const actors = useCastStore((state) => state.actors);
  const [time, setTime] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  const isOver = duration > 0 && time >= duration;
  useEffect(() => {
    if (!isPlaying || duration === 0) return;
    const clock = setInterval(() => setTime((time) => Math.min(duration, time + 1)), 1000);
    return () => clearInterval(clock);
  }, [isPlaying, duration]);
  const runs = isPlaying && !isOver;
  const toggle = () => {
    if (isOver) setTime(0);
    setPlaying(!runs);
  };
  return (
    <div className={styles.tape} role="group" aria-label="Audition">
      <div className={styles.withoutFilm}>
        <Icon name="film" size={28} />
        <b>AUDITION</b>
        {roleAssignments?.map(({ roleName, actorId }) => {
          const actor = actors.find(({ id }) => id === actorId);
          return actor && <span key={`${roleName} ${actorId}`}>{`${roleName} — ${actor.name}`}</span>;
        })}
      </div>
      <div className={styles.controls}>
        <IconButton icon={runs ? "pause" : "play"} label={runs ? "Pause" : "Play"} onClick={toggle} />
        <ScrubBar time={time} duration={duration} onSeek={setTime} />
        <span>{`${clockTime(time)} / ${clockTime(duration)}`}</span>
      </div>
    </div>
  );
}
