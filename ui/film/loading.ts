import { holdSends } from "../stores/send-to-film.ts";
import { useFilmStatus } from "./film-status.ts";
import { noticeChange } from "./unsaved.ts";

/** From the start of the window until the last film is open, and then whenever a film is opened, the stores do not
 *  hold what belongs on disk: nothing is saved meanwhile. */
let ready = Promise.withResolvers<void>();
let releaseSends = holdSends();

/** Whoever records a take or a picture that arrives by itself waits for this first, or the film that is just being
 *  opened would not have it. */
export function projectReady(): Promise<void> {
  return ready.promise;
}

export async function whileLoading<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  if (!useFilmStatus.getState().isLoading) {
    ready = Promise.withResolvers();
    releaseSends = holdSends();
    useFilmStatus.setState({ isLoading: true });
  }
  try {
    return await work();
  } finally {
    useFilmStatus.setState({ isLoading: false });
    noticeChange();
    releaseSends();
    ready.resolve();
  }
}
