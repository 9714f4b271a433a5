import { withDate } from "../film/cut-in-stores.ts";
import { forgetOrder, onOrdersChange, ordersOf } from "../film/orders.ts";
import { useComposeStore } from "../stores/compose.ts";

/** What is made for the film's sound stands among the takes from the start, and beside its button why nothing came of
 *  it, until the answer is called. */
export function showSoundsInWork(): () => void {
  const stops = [
    onOrdersChange(show),
    // Whoever takes a reason away has read it.
    useComposeStore.subscribe(({ composeError, sfxError }, before) => {
      if (before.composeError && !composeError) ordersOf("music").failed.forEach(forgetOrder);
      if (before.sfxError && !sfxError) ordersOf("sound").failed.forEach(forgetOrder);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function show(): void {
  const { musicTakes, sfxTakes, addMusicTake, addSfxTake } = useComposeStore.getState();
  const music = ordersOf("music").inWork;
  for (const { about } of music) {
    if (!musicTakes.some(({ id }) => id === about.take.id)) addMusicTake(withDate(about.take));
  }
  const sounds = ordersOf("sound").inWork;
  for (const { about } of sounds) {
    if (!sfxTakes.some(({ id }) => id === about.take.id)) addSfxTake(withDate(about.take));
  }
  // They are made in turn.
  const score = ordersOf("score").inWork[0]?.about;
  useComposeStore.setState({
    isLoading: music.length > 0,
    isSfxLoading: sounds.length > 0,
    isScoringInProgress: score !== undefined,
    scoringProgress: score ? { current: score.at, total: score.of, sequenceName: score.sequence.name } : null,
    composeError: whyNothingCame("music"),
    sfxError: whyNothingCame("sound"),
  });
}

function whyNothingCame(kind: "music" | "sound"): string | null {
  const last = ordersOf(kind).failed.at(-1);
  return last ? last.answer.error || "Generation failed" : null;
}
