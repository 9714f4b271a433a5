import type { FilmCut } from "../../common/edit/cut.ts";
import type { Clip } from "../../common/edit/timeline.ts";
import { useComposeStore } from "../stores/compose.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { fileOfClip } from "../stores/timeline/clip-file.ts";
import { cutUnseen } from "../stores/timeline/covering.ts";
import { changeSequences } from "../stores/timeline/sequences.ts";
import { useTimelineStore } from "../stores/timeline.ts";

/** What three stores hold of the film's cut. */
export function cutInStores(): FilmCut {
  const { sequences, activeSequenceId, hasAutoAssembled, markers } = useTimelineStore.getState();
  const { videos, audios } = useImportedMediaStore.getState();
  const { musicTakes, sfxTakes } = useComposeStore.getState();
  return {
    ...{ sequences, activeSequenceId, hasAutoAssembled, markers, videos, audios },
    musicTakes: musicTakes.filter(isMade),
    sfxTakes: sfxTakes.filter(isMade),
  };
}

/** Whether a film-maker would miss it. */
export function holdsCut({ sequences, videos, audios, musicTakes, sfxTakes }: FilmCut): boolean {
  return (
    videos.length + audios.length + musicTakes.length + sfxTakes.length > 0 ||
    sequences.some(({ tracks }) => tracks.some(({ clips }) => clips.length > 0))
  );
}

/** Puts a stored cut in the place of the present one, whose undo ends with it. What is being made goes on. */
export function showCut(cut: FilmCut<string | Date>): void {
  const { sequences, activeSequenceId, hasAutoAssembled, markers, videos, audios } = cut;
  const timeline = useTimelineStore.getState();
  useImportedMediaStore.setState({ videos, audios });
  timeline.clearTimeline();
  const plays = (clip: Clip) => !clip.isDisabled && fileOfClip(clip) !== null;
  useTimelineStore.setState({
    sequences: changeSequences(sequences, (sequence) => cutUnseen(sequence, plays)),
    ...{ activeSequenceId, hasAutoAssembled, markers },
  });
  timeline.ensureMasterTimeline();
  useComposeStore.setState(({ musicTakes, sfxTakes }) => ({
    musicTakes: [...musicTakes.filter((take) => !isMade(take)), ...cut.musicTakes.map(withDate)],
    sfxTakes: [...sfxTakes.filter((take) => !isMade(take)), ...cut.sfxTakes.map(withDate)],
  }));
}

/** Hears nothing of the playhead, which moves sixty times a second. */
export function onCutChange(listener: () => void): () => void {
  const stops = [
    useTimelineStore.subscribe((now, before) => {
      const isSame =
        now.sequences === before.sequences &&
        now.activeSequenceId === before.activeSequenceId &&
        now.hasAutoAssembled === before.hasAutoAssembled &&
        now.markers === before.markers;
      if (!isSame) listener();
    }),
    useImportedMediaStore.subscribe(listener),
    useComposeStore.subscribe((now, before) => {
      if (now.musicTakes !== before.musicTakes || now.sfxTakes !== before.sfxTakes) listener();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function isMade({ audioPath }: { audioPath: string | null }): boolean {
  return audioPath !== null;
}

/** As it was before it went to disk. */
export function withDate<Take extends { createdAt: string | Date }>(take: Take): Take & { createdAt: Date } {
  return { ...take, createdAt: new Date(take.createdAt) };
}
