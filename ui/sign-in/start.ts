import { onStudioEvent } from "../bridge.ts";
import { forgetFilmReadAhead } from "../film/last-film.ts";
import { endFirstLook } from "../kit/first-look.ts";
import { useAuthStore } from "../stores/auth.ts";
import { followTokens, restoreSavedSession } from "./session.ts";
import { signInFromLink } from "./sign-in-link.ts";

const longestLoading = 6000;

/** Once for each window, before anything is drawn: finds out who is signed in, and waits for sign-ins that come back
 *  from the browser. */
export function startSignIn(): void {
  followTokens();
  const decided = new Promise<void>((resolve) => {
    // A backend that answers but does not work must not hold the window back either.
    const patience = setTimeout(() => {
      console.warn("[auth] The window opens before it is known who is signed in.");
      resolve();
    }, longestLoading);
    void restoreSavedSession().then(() => {
      clearTimeout(patience);
      resolve();
    });
  }).then(() => {
    const { session, setIsLoading } = useAuthStore.getState();
    if (!session) {
      forgetFilmReadAhead();
      endFirstLook();
    }
    setIsLoading(false);
  });
  onStudioEvent("auth:deep-link", async ({ url }) => {
    await decided;
    // Any web page can open such a link, with tokens of its own.
    if (!useAuthStore.getState().session) await signInFromLink(url);
  });
}
