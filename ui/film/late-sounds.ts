import type { FoundFile } from "../../bridge/contracts/project.ts";
import type { CompositionType } from "../../common/compose/takes.ts";
import { dayOf } from "../../common/words.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** Takes in music and sounds that were paid for and that no record names: they came when nobody waited any more. */
export function joinSounds(onDisk: readonly FoundFile[]): void {
  const { musicTakes, sfxTakes, addMusicTake, addSfxTake } = useComposeStore.getState();
  const { sequences } = useTimelineStore.getState();
  const known = new Set([...musicTakes, ...sfxTakes].map(({ audioPath }) => audioPath));
  for (const { filePath: audioPath, duration } of onDisk) {
    if (known.has(audioPath)) continue;
    const [name = "", folder] = audioPath.split(/[/\\]/).reverse();
    const [kind = "", time] = [/^[a-z]+/.exec(name)?.[0], /(\d+)\.mp3$/.exec(name)?.[1]];
    const createdAt = new Date(Number(time));
    const about = { duration, audioPath, createdAt };
    const scored = sequences.find(({ id }) => name.startsWith(`score_${id}_`));
    const words = scored ? `Score · ${scored.name}` : `Made on ${dayOf(Number(time))}`;
    if (folder === "SFX") {
      addSfxTake({ ...about, id: `sfx-take-${time}`, description: words, looping: false });
    } else {
      const type: CompositionType = kind === "song" || kind === "sfx" ? kind : "score";
      const more = { type, mood: [], genre: [], rating: null, sceneNumbers: [] };
      addMusicTake({ ...about, ...more, id: `music-take-${time}`, aiDescription: words });
    }
  }
}
