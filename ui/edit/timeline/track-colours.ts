interface TrackColours {
  /** Of its name, and of its button in a menu. */
  clip: string;
  /** The ground of its clips. */
  fill: string;
  wave: string;
}

const own = (name: string): TrackColours => ({
  clip: `var(--${name})`,
  fill: `var(--${name}-fill)`,
  wave: `var(--${name}-wave, var(--text-soft))`,
});

const coloured: Record<string, TrackColours> = {
  v1: own("picture"),
  v2: own("picture-2"),
  a1: own("speech"),
  a2: own("music"),
  a3: own("effects"),
};

/** Whoever knows a track's colour finds its clips. Tracks that were added are grey. */
export function clipColorForTrack(trackId: string): TrackColours {
  return coloured[trackId] ?? own("other");
}
