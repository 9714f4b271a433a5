import { useComposeStore } from "../stores/compose.ts";
import { createStore } from "../stores/create-store.ts";
import { useProjectStore } from "../stores/project.ts";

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

/** What was written is about one film. It is there again when that one is. */
const written = new Map<string | undefined, ReturnType<typeof wordsNow>>();
const nothingWritten = wordsNow();

useProjectStore.subscribe(({ currentProject }, before) => {
  const [film, last] = [currentProject?.id, before.currentProject?.id];
  if (film === last) return;
  written.set(last, wordsNow());
  const { song, directions } = written.get(film) ?? nothingWritten;
  useMusicSettings.setState(song);
  useComposeStore.setState(directions);
});

function wordsNow() {
  const { lyrics, customPrompt } = useMusicSettings.getState();
  const { musicDirection, sfxDirection } = useComposeStore.getState();
  return { song: { lyrics, customPrompt }, directions: { musicDirection, sfxDirection } };
}
