/*
 * Draws one take of music as a card that can be chosen, rated, played and dragged to the timeline.
 * The card keeps only whether it is being dragged; the rating goes to the compose store, the
 * choice to the list around it, and what is playing comes from the player that the list hands in.
 * A take without an audioPath is still being made: it shows a spinner in place of its description
 * and can't be played.
 */
import { useState } from "react";
import type { MusicTakeRecord } from "../../../common/compose/takes.ts";
import { clockTime } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { startDrag } from "../../kit/drag.ts";
import { Icon } from "../../kit/icon.tsx";
import { Rating } from "../../kit/rating.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { type SoundPlayer, usePlaying } from "../../sound/player.ts";
import { useComposeStore } from "../../stores/compose.ts";
import { toggleSound } from "./play-sound.ts";
import styles from "./takes.module.css";

const kinds = { score: "Score", song: "Song", sfx: "SFX" };
/**
 * The order in which a click goes through the ratings; null is unrated.
 */
const ratings = [null, "yellow", "green", "red"] as const;

/** One piece, to be heard, judged and dragged under the picture. */
export function MusicTakeCard({
  take,
  position,
  isSelected,
  onSelect,
  player,
}: {
  take: MusicTakeRecord;
  /** From the newest, 0. */
  position: number;
  /**
   * The list decides which card is chosen; this one only shows it and reports clicks that hit no
   * button.
   */
  isSelected: boolean;
  onSelect: () => void;
  player: SoundPlayer;
}) {
  // Takes are numbered from the oldest: of five, position 0 is Take 5 and position 4 is Take 1. A
  // new take in front raises both the count and the positions behind it, so the older ones keep
  // their numbers.
  const count = useComposeStore((state) => state.musicTakes.length);
  const { updateMusicTake } = useComposeStore.getState();
  const [isDragged, setDragged] = useState(false);
  const isPlaying = usePlaying(player) === take.id;
  const isEffect = take.type === "sfx";
  const type = isEffect ? "Sfx" : kinds[take.type];
  const track = isEffect ? "A3" : "A2";
  // From yellow, at 1, to green, at 2; from red, at 3, the remainder leads back to 0, unrated. A
  // value outside the list gives -1 and so becomes unrated too.
  const rate = () =>
    updateMusicTake(take.id, { rating: ratings[(ratings.indexOf(take.rating) + 1) % ratings.length] });
  // An empty half is dropped, so no dot is left over: moods "dark" and "slow" with genre "jazz"
  // give "dark + slow · jazz". Without a mood the line isn't drawn at all.
  const words = [take.mood.join(" + "), take.genre.join(" + ")].filter(Boolean).join(" · ");
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: a card is chosen like a line of a list.
    <article
      className={styles.take}
      aria-label={`Take ${count - position} · ${type}`}
      aria-selected={isSelected}
      data-rating={take.rating ?? "none"}
      data-playing={isPlaying ? "" : undefined}
      data-dragged={isDragged ? "" : undefined}
      draggable
      onDragStart={(event) => {
        setDragged(true);
        // At most two moods go into the name of the clip, as in "Score · dark+slow"; without any,
        // the kind stands alone.
        const name = take.mood.length
          ? `${kinds[take.type]} · ${take.mood.slice(0, 2).join("+")}`
          : kinds[take.type];
        startDrag(event, { clips: [{ type: "music_take", id: take.id, name, duration: take.duration }] });
      }}
      onDragEnd={() => setDragged(false)}
      onClick={(event) => (event.target as Element).closest("button") || onSelect()}
    >
      <header>
        <button type="button" aria-label="Rate" data-tip="Click to rate" onClick={rate}>
          <Rating rating={take.rating} worded />
        </button>
        <b>
          Take {count - position} · {type}
        </b>
        <span>{clockTime(take.duration)}</span>
      </header>
      {take.mood.length > 0 && <p className={styles.kind}>{words}</p>}
      <Bars position={position} isMaking={!take.audioPath} />
      {take.audioPath ? (
        <p>{take.aiDescription}</p>
      ) : (
        <p className={styles.making}>
          <Spinner size={12} /> {isEffect ? "Creating sound effect…" : "Composing music…"}
        </p>
      )}
      <footer>
        <Button
          tone="quiet"
          size="small"
          icon={isPlaying ? "stop" : "play"}
          disabled={!take.audioPath}
          onClick={() => toggleSound(player, take.id, take.audioPath!)}
        >
          {isPlaying ? "Stop" : "Play"}
        </Button>
        <Button
          tone="quiet"
          size="small"
          icon="star"
          data-tip="Cycle: unrated → yellow → green → red"
          onClick={rate}
        >
          Rate
        </Button>
        <span className={styles.lands} data-tip={`Drag onto ${track} (${isEffect ? "SFX" : "music"} track)`}>
          <Icon name="drag" size={12} /> {track}
        </span>
      </footer>
    </article>
  );
}

/** Not the sound itself: only a sign that one piece is another than the next. */
function Bars({ position, isMaking }: { position: number; isMaking: boolean }) {
  // The pattern is reckoned from the position alone, so it stays the same through redraws and
  // changes when a new take pushes the card down.
  return (
    <div className={styles.bars} data-making={isMaking ? "" : undefined} aria-hidden>
      {Array.from({ length: 20 }, (_, i) => {
        // The sum runs from -0.05 to 1.25 at the utmost and is held between 0.15 and 1, so no bar
        // vanishes or overshoots. The first bar at position 0 has both sines at 0 and stands at
        // 60%.
        const wave = 0.6 + 0.4 * Math.sin(0.8 * (i + 3 * position)) + 0.25 * Math.sin(2.3 * (i + position));
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars never move.
        return <i key={i} style={{ height: `${Math.min(1, Math.max(0.15, wave)) * 100}%` }} />;
      })}
    </div>
  );
}
