import { useComposeStore } from "../stores/compose.ts";
import { createStore } from "../stores/create-store.ts";
import { keepWithFilm } from "../stores/keep-with-film.ts";

/** How the next piece is to sound, beside what the compose store remembers of it: type, moods, genres and direction.
 *  The room begins anew each time but for what was written in words. */
export interface MusicSettings {
  lyricsMode: "auto" | "custom";
  lyrics: string;
  customPrompt: string;
  composerId: string | null;
  scoreId: string | null;
  tempo: string;
  /** Percent. */
  energy: number;
  dynamics: string;
  key: string;
  isSceneAware: boolean;
}

const fresh: Omit<MusicSettings, "lyricsMode" | "lyrics" | "customPrompt"> = {
  composerId: null,
  scoreId: null,
  tempo: "auto",
  energy: 60,
  dynamics: "build",
  key: "auto",
  isSceneAware: true,
};

export const useMusicSettings = createStore<MusicSettings>(() => ({
  ...fresh,
  lyricsMode: "auto",
  lyrics: "",
  customPrompt: "",
}));

export function beginMusicAnew(): void {
  useMusicSettings.setState(fresh);
}

/** What was written is about one film. */
keepWithFilm(
  () => {
    const { lyrics, customPrompt } = useMusicSettings.getState();
    const { musicDirection, sfxDirection } = useComposeStore.getState();
    return { song: { lyrics, customPrompt }, directions: { musicDirection, sfxDirection } };
  },
  ({ song, directions }) => {
    useMusicSettings.setState(song);
    useComposeStore.setState(directions);
  },
);
