import { useEffect, useMemo, useRef } from "react";
import { type SoundPlayer, usePlaying } from "./player.ts";
import styles from "./sound.module.css";

/** Stands for a voice: a pattern of its own, not its real loudness. What was heard of it is lit. */
export function Waveform({
  voice,
  bars = 48,
  player,
  sound,
}: {
  /** The same words give the same pattern. */
  voice: string;
  bars?: number;
  player?: SoundPlayer;
  /** The name under which the player plays it. */
  sound?: string;
}) {
  const pattern = useMemo(() => patternOf(voice, bars), [voice, bars]);
  return (
    <span className={styles.wave} style={{ maskImage: pattern }} aria-hidden>
      {player && sound && <Heard player={player} sound={sound} />}
    </span>
  );
}

function Heard({ player, sound }: { player: SoundPlayer; sound: string }) {
  const part = useRef<HTMLElement>(null);
  const isPlaying = usePlaying(player) === sound;
  useEffect(() => {
    if (!isPlaying) return;
    let frame = requestAnimationFrame(function follow() {
      if (part.current) part.current.style.width = `${player.progress() * 100}%`;
      frame = requestAnimationFrame(follow);
    });
    return () => cancelAnimationFrame(frame);
  }, [isPlaying, player]);
  return isPlaying ? <i ref={part} /> : null;
}

function patternOf(voice: string, bars: number): string {
  let chance = [...voice].reduce((sum, letter) => (sum * 31 + letter.codePointAt(0)!) % 233_280, 7);
  const lines = Array.from({ length: bars }, (_, i) => {
    chance = (chance * 9301 + 49_297) % 233_280;
    const half = 4 + (chance / 233_280) * 14;
    return `M${i * 5 + 1.5} ${20 - half}V${20 + half}`;
  });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${bars * 5 - 2} 40" preserveAspectRatio="none"><path d="${lines.join("")}" stroke="#000" stroke-width="3"/></svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`;
}
