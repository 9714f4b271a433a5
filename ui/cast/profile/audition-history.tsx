import { useState } from "react";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { clockTime, shortDate } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { Lightbox } from "../../kit/lightbox.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { MediaRow } from "../../media/media-row.tsx";
import { Player } from "../../media/player.tsx";
import { type Actor, type Audition, useCastStore } from "../../stores/cast.ts";
import { useProductionStore } from "../../stores/production.ts";
import styles from "./profile.module.css";

export interface AuditionHistoryProps {
  actor: Actor;
  /** Opens one of the open film's auditions where its scene is cast. */
  onWatchAudition: (auditionId: string, sceneNumber: number) => void;
}

export function AuditionHistory({ actor, onWatchAudition }: AuditionHistoryProps) {
  const ofThisFilm = useCastStore(({ auditions }) => auditions);
  const [watched, setWatched] = useState<Audition | null>(null);
  const auditions = actor.auditions ?? [];
  const scenes = useProductionStore((state) => state.scenes);
  const isHere = (audition: Audition) => ofThisFilm.some(({ id }) => id === audition.id);
  const watch = (audition: Audition) =>
    isHere(audition) ? onWatchAudition(audition.id, audition.sceneNumber) : setWatched(audition);
  return (
    <section aria-label="Audition history">
      <h2>AUDITION HISTORY</h2>
      {auditions.length === 0 && (
        <EmptyState title="No auditions yet" text="Load a scene and run an audition to see history here" />
      )}
      {auditions.map((audition, index) => {
        const { id, sceneNumber, roleAssignments, videoPath, createdAt } = audition;
        const role = roleAssignments?.find(({ actorId }) => actorId === actor.id)?.roleName;
        // Nothing is known here of the scenes of other films.
        const scene = isHere(audition) ? sceneName(scenes, sceneNumber) : `Scene ${sceneNumber}`;
        return (
          <MediaRow
            key={id}
            title={`Audition ${index + 1} — ${scene}`}
            lines={[
              role && `Reading: ${role}`,
              `${shortDate(createdAt)} · ${clockTime(audition.duration ?? 0)}`,
            ]}
            video={videoPath}
            tools={
              <Button size="small" icon="play" onClick={() => watch(audition)}>
                Watch
              </Button>
            }
          />
        );
      })}
      {watched && (
        <Lightbox label="Audition" onClose={() => setWatched(null)}>
          <div className={styles.player}>
            <Player label="Audition" path={watched.videoPath} autoPlay keys />
          </div>
        </Lightbox>
      )}
    </section>
  );
}
