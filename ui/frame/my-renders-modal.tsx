import { sceneTitle, shownNumber } from "../../common/screenplay/scene-numbers.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { counted } from "../../common/words.ts";
import { Modal, ModalBody, ModalHeader } from "../kit/modal.tsx";
import { EmptyState } from "../kit/panel.tsx";
import { useRestLater } from "../kit/rest-later.ts";
import { MediaRow } from "../media/media-row.tsx";
import { useProductionStore } from "../stores/production.ts";
import { useTakesStore } from "../stores/takes.ts";
import { goToTake, newestFirst } from "./go-to-take.ts";
import styles from "./my-renders.module.css";

/** Every take of the film, whatever its scene. */
export function MyRendersModal({ onClose }: { onClose: () => void }) {
  const takes = useTakesStore((state) => state.takes);
  const scenes = useProductionStore((state) => state.scenes);
  const isCut = ({ sceneNumber }: TakeRecord) => sceneNumber > 0 && shownNumber(scenes, sceneNumber) === null;
  const [cut, inFilm] = [takes.filter(isCut), takes.filter((take) => !isCut(take))];
  const rows = useRestLater([...newestFirst(inFilm), ...newestFirst(cut)]);
  return (
    <Modal label="My Renders" layer="renders" width="min(760px, 95vw)" height="80vh" onClose={onClose}>
      <ModalHeader title="🎬 My Renders" subtitle={counted(takes.length, "take")} onClose={onClose} />
      <ModalBody>
        {takes.length === 0 ? (
          <div className={styles.empty}>
            <EmptyState text="No renders yet — hit ACTION on a scene and it'll show up here." />
          </div>
        ) : (
          rows.map((take) => (
            <MyRendersRow
              key={take.id}
              take={take}
              title={sceneTitle(scenes, take.sceneNumber, take.metadata.sceneHeading)}
              onWatch={() => {
                goToTake(take.sceneNumber, take.id);
                onClose();
              }}
            />
          ))
        )}
      </ModalBody>
    </Modal>
  );
}

function MyRendersRow({ take, title, onWatch }: { take: TakeRecord; title: string; onWatch: () => void }) {
  const { filePath, takeNumber, duration, videoModel, createdAt, rating } = take.metadata;
  const about = [`Take ${takeNumber ?? "?"}`, `${Math.round(duration || 0)}s`, videoModel, dateOf(createdAt)];
  return (
    <MediaRow
      size="medium"
      title={title}
      lines={[about.filter(Boolean).join(" · ")]}
      video={filePath}
      rating={rating}
      onPress={onWatch}
      tools={<span className={styles.watch}>Watch</span>}
    />
  );
}

/** To make one for each row would take longer than to draw them. */
const dates = new Intl.DateTimeFormat(undefined, {
  month: "short",
  day: "numeric",
  hour: "numeric",
  minute: "2-digit",
});

function dateOf(createdAt: string | undefined): string {
  const date = new Date(createdAt ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? "" : dates.format(date);
}
