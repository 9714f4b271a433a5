import { frameSeen, framesPerSecond } from "../../../common/edit/frames.ts";
import { endOf, type PlayedClip } from "../../../common/edit/played-cut.ts";
import { blendAt } from "../../../common/edit/transitions.ts";
import { localUrl } from "../../kit/local-url.ts";
import { canBeSeen } from "../../media/can-be-seen.ts";

/** The picture of a cut. Several players lie on top of each other: one is seen, the others already have the clips that
 *  come next, so no cut waits for a file. */
export interface CutPicture {
  /** Shows a second of the film. `speed` is 0 while it rests, and below 0 when it runs backwards. */
  show(clips: readonly PlayedClip[], time: number, speed: number): void;
  close(): void;
}

/** Clips that play one file on without a jump need no cut. */
interface Stretch extends Pick<PlayedClip, "filePath" | "sourceIn" | "at" | "flipped" | "transition"> {
  end: number;
}

interface Player {
  video: HTMLVideoElement;
  stretch?: Stretch;
  /** The second of its file where it is to stand, and the one it was last sent to. */
  wanted?: number;
  sought?: number;
  /** It shows a picture of its stretch, if not yet the one that is wanted. */
  isReady?: boolean;
  /** It was started at the last cut, and how punctually is not measured yet. */
  isFresh?: boolean;
}

const players = 4;
/** Media elements refuse to run faster. */
const fastest = 16;
const noTime = 1e-3;

/** `tell` hears whether the file of the clip on show can't be played. */
export function openCutPicture(place: HTMLElement, tell: (isBroken: boolean) => void): CutPicture {
  const listening = new AbortController();
  const colour = document.createElement("canvas");
  let painted = "";
  place.append(colour);
  const all = Array.from({ length: players }, openPlayer);
  let shown: Player | undefined;
  let clips: readonly PlayedClip[] = [];
  let stretches: Stretch[] = [];
  let time = 0;
  let speed = 0;
  /** Seconds that a player needs to get going. On each machine it takes another time, and each cut tells. */
  let startsBefore = 0.045;
  /** Where the film rested. It begins when its sound does, which may take a moment. */
  let rested: number | undefined;

  function openPlayer(): Player {
    const video = document.createElement("video");
    Object.assign(video, { muted: true, preload: "auto", hidden: true });
    const player: Player = { video };
    const whenever: Partial<Record<keyof HTMLMediaElementEventMap, () => void>> = {
      loadedmetadata: () => seek(player),
      // The next seek begins when the last has ended: else no picture would ever be seen while one scrubs.
      seeked() {
        player.isReady = player.sought !== undefined;
        if (player.sought !== player.wanted) seek(player);
        tend();
      },
      error() {
        if (!player.stretch) return;
        player.isReady = true;
        console.error("[PROGRAM] error:", video.error?.code, player.stretch.filePath);
        tend();
      },
    };
    for (const [name, hear] of Object.entries(whenever)) {
      video.addEventListener(name, hear, { signal: listening.signal });
    }
    place.append(video);
    return player;
  }

  /** Whoever comes back to the window may have plugged in the disk. */
  function tryAgain(): void {
    for (const player of all) if (player.video.error) player.stretch = undefined;
    tend();
  }
  window.addEventListener("focus", tryAgain, { signal: listening.signal });

  function tend(): void {
    const next = stretches.findIndex(({ end }) => end > time + noTime);
    const isInGap = next < 0 || stretches[next]!.at > time + noTime;
    const now = isInGap ? undefined : stretches[next];
    const coming = speed < 0 ? before(next) : after(now ? next + 1 : next);
    const runs = speed > 0 && speed <= fastest && time !== rested;

    const blend = now?.transition && blendAt(now.transition, frameSeen(time - now.at));
    // What was seen before plays on below, past its end.
    const last = blend?.under === "before" ? stretches[next - 1] : undefined;
    const under = last && now!.at - last.end < noTime ? last : undefined;

    const playing = [now, under].flatMap((stretch) => stretch ?? []);
    const [player, below] = playing.map((stretch) => {
      const player = playerOf(stretch) ?? load(stretch, freeFor(stretch, under ? playing : []));
      if (runs) run(player, stretch);
      else rest(player, stretch.sourceIn + time - stretch.at);
      return player;
    });
    const waiting = coming.filter((stretch) => stretch !== under).slice(0, players - playing.length);
    // Until the new picture is there the last one stays: anything is better than a black frame.
    if (player?.isReady !== false && below?.isReady !== false) {
      shown = player;
      draw(player, below, blend);
      for (const stretch of waiting) {
        const next = playerOf(stretch) ?? load(stretch, freeFor(stretch, [...playing, ...waiting]));
        if (runs && time > stretch.at - startsBefore * speed) next.isFresh = start(next) || next.isFresh;
        else rest(next, stretch.sourceIn + (speed < 0 ? stretch.end - stretch.at - 1 / framesPerSecond : 0));
      }
    }
    for (const each of all) {
      const isPlaying = each === player || each === below;
      if (!isPlaying && !waiting.some((stretch) => isSame(stretch, each.stretch))) each.video.pause();
    }
  }

  /** From below: the picture that was seen before, a plain colour, and the clip itself. */
  function draw(
    player: Player | undefined,
    below: Player | undefined,
    blend: ReturnType<typeof blendAt>,
  ): void {
    const { over = "clip", under, share = 1 } = blend ?? {};
    tell(player !== undefined && !canBeSeen(player.video));
    for (const each of all) {
      const isSeen = each === player && over === "clip";
      each.video.hidden = !isSeen && each !== below;
      each.video.style.opacity = isSeen && blend ? String(share) : "";
      each.video.style.zIndex = each === player ? "2" : "";
    }
    const plain = over === "white" ? over : under === "before" ? !below && "black" : under;
    colour.hidden = !plain;
    colour.style.opacity = over === "white" ? String(share) : "";
    if (!plain || !player) return;
    const { videoWidth, videoHeight } = player.video;
    const wanted = `${plain} ${videoWidth} ${videoHeight}`;
    if (wanted === painted) return;
    painted = wanted;
    // As large as the picture, not as the place around it.
    Object.assign(colour, { width: videoWidth, height: videoHeight });
    const pen = colour.getContext("2d")!;
    pen.fillStyle = plain;
    pen.fillRect(0, 0, colour.width, colour.height);
  }

  function after(next: number): Stretch[] {
    return next < 0 ? [] : stretches.slice(next, next + players - 1);
  }

  function before(next: number): Stretch[] {
    const passed = next < 0 ? stretches.length : next;
    return stretches.slice(Math.max(0, passed - players + 1), passed).reverse();
  }

  function playerOf(stretch: Stretch): Player | undefined {
    return all.find((player) => isSame(stretch, player.stretch));
  }

  /** Best one that has the file. The picture that is seen gives way only to one of its own file. */
  function freeFor({ filePath }: Stretch, needed: (Stretch | undefined)[]): Player {
    const free = all.filter(({ stretch }) => !needed.some((each) => each && isSame(each, stretch)));
    const isNeeded = needed.length > 0;
    return (
      free.find((player) => player.stretch?.filePath === filePath && !(isNeeded && player === shown)) ??
      free.find((player) => player !== shown) ??
      free[0]!
    );
  }

  function load(stretch: Stretch, player: Player): Player {
    if (player.stretch?.filePath !== stretch.filePath || player.video.error) {
      player.video.src = localUrl(stretch.filePath);
    }
    Object.assign(player, { wanted: undefined, sought: undefined, isReady: false, isFresh: false });
    player.stretch = stretch;
    player.video.style.scale = stretch.flipped ? "-1 1" : "";
    return player;
  }

  /** Runs with the film. What is a little early or late is brought back unseen, by its speed. */
  function run(player: Player, { sourceIn, at }: Stretch): void {
    const { video } = player;
    const due = sourceIn + time - at;
    const late = (due - video.currentTime) / speed;
    // A file may end before its clip does: then its last picture stands.
    const isOver = due >= video.duration;
    if (isOver || player.wanted === undefined || Math.abs(late) > 1) {
      rest(player, Math.min(due, video.duration || due));
      return;
    }
    if (player.isFresh && time > at + 0.05 * speed) {
      player.isFresh = false;
      // A larger difference has another cause, and says nothing about how long players take to start.
      if (Math.abs(late) < 0.05) startsBefore = Math.min(0.1, Math.max(0, startsBefore + late / 4));
    }
    start(player);
    if (Math.abs(late) < 0.01) video.playbackRate = speed;
    else if (Math.abs(late) > 0.025) {
      const haste = 1 + Math.sign(late) * (Math.abs(late) > 0.15 ? 0.5 : 0.3);
      video.playbackRate = Math.min(fastest, speed * haste);
    }
  }

  function start({ video }: Player): boolean {
    if (!video.paused || video.ended || video.seeking) return false;
    video.playbackRate = speed;
    // Refused playback simply stays paused.
    video.play().catch(() => {});
    return true;
  }

  function rest(player: Player, seconds: number): void {
    const hasRun = !player.video.paused;
    player.video.pause();
    // A little into the frame: at its very edge the element may still show the one before.
    const wanted = seconds + noTime;
    if (wanted === player.wanted && !hasRun) return;
    player.wanted = wanted;
    if (hasRun) player.sought = undefined;
    if (!player.video.seeking) seek(player);
  }

  function seek(player: Player): void {
    const { video, wanted } = player;
    if (wanted === undefined || video.readyState === 0) return;
    player.sought = wanted;
    video.currentTime = wanted;
  }

  return {
    show(nextClips, nextTime, nextSpeed) {
      if (nextClips !== clips) {
        clips = nextClips;
        stretches = stretchesOf(clips);
      }
      if (speed === 0) rested = time;
      [time, speed] = [nextTime, nextSpeed];
      if (speed === 0) rested = undefined;
      tend();
    },
    close() {
      listening.abort();
      for (const { video } of all) {
        // Only an element without an address lets go of its file.
        video.removeAttribute("src");
        video.load();
        video.remove();
      }
      colour.remove();
    },
  };
}

function isSame(one: Stretch, other: Stretch | undefined): boolean {
  return (
    one.filePath === other?.filePath &&
    one.at === other.at &&
    one.sourceIn === other.sourceIn &&
    one.flipped === other.flipped
  );
}

function stretchesOf(clips: readonly PlayedClip[]): Stretch[] {
  const stretches: Stretch[] = [];
  for (const clip of clips) {
    const { filePath, sourceIn, at, flipped, transition } = clip;
    const last = stretches.at(-1);
    const goesOn =
      !transition &&
      last?.filePath === filePath &&
      last.flipped === flipped &&
      Math.abs(last.end - at) < noTime &&
      Math.abs(last.at - last.sourceIn - at + sourceIn) < noTime;
    if (goesOn) last.end = endOf(clip);
    else stretches.push({ filePath, sourceIn, at, flipped, transition, end: endOf(clip) });
  }
  return stretches;
}
