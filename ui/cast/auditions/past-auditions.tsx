import { clockTime, shortDate } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { MediaRow } from "../../media/media-row.tsx";
import { type Actor, type Audition, useCastStore } from "../../stores/cast.ts";
import styles from "./auditions.module.css";

export function PastAuditions({
  auditions,
  shownId,
  onWatch,
}: {
  /** The oldest first. */
  auditions: Audition[];
  shownId: string | undefined;
  onWatch: (id: string) => void;
}) {
  const actors = useCastStore((state) => state.actors);
  if (auditions.length === 0) return null;
  // The newest is the one that is looked for.
  const rows = auditions.map((audition, place) => ({ audition, number: place + 1 })).reverse();
  return (
    <section className={styles.past} aria-label="Past auditions">
      <PanelHeading title="Past auditions" />
      <div>
        {rows.map(({ audition, number }) => {
          const isShown = audition.id === shownId;
          return (
            <MediaRow
              key={audition.id}
              title={
                <>
                  Audition {number}
                  {isShown && <span className={styles.playing}>Now Playing</span>}
                </>
              }
              lines={[
                castOf(audition, actors),
                `${shortDate(audition.createdAt)} · ${clockTime(audition.duration ?? 0)}`,
              ]}
              video={audition.videoPath}
              isCurrent={isShown}
              tools={
                <Button
                  size="small"
                  icon="play"
                  tone={isShown ? "quiet" : "plain"}
                  disabled={isShown}
                  onClick={() => onWatch(audition.id)}
                >
                  {isShown ? "Watching" : "Watch"}
                </Button>
              }
            />
          );
        })}
      </div>
    </section>
  );
}

function castOf({ roleAssignments = [] }: Audition, actors: Actor[]): string {
  const parts = roleAssignments.map(
    ({ roleName, actorId }) => `${roleName}: ${actors.find(({ id }) => id === actorId)?.name ?? "?"}`,
  );
  return parts.join(" · ") || "No roles cast";
}
