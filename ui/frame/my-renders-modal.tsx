import type { TakeRecord } from "../../common/takes.ts";
import { counted } from "../../common/words.ts";
import { Modal, ModalBody, ModalHeader } from "../kit/modal.tsx";
import { EmptyState } from "../kit/panel.tsx";
import { MediaRow } from "../media/media-row.tsx";
import { useTakesStore } from "../stores/takes.ts";
import { goToTake, newestFirst } from "./go-to-take.ts";
import styles from "./my-renders.module.css";

/** Every take of the film, whatever its scene. */
export function MyRendersModal({ onClose }: { onClose: () => void }) {
  const takes = useTakesStore((state) => state.takes);
  return (
    <Modal label="My Renders" layer="renders" width="min(760px, 95vw)" height="80vh" onClose={onClose}>
      <ModalHeader title="🎬 My Renders" subtitle={counted(takes.length, "take")} onClose={onClose} />
      <ModalBody>
        {takes.length === 0 ? (
          <div className={styles.empty}>
            <EmptyState text="No renders yet — hit ACTION on a scene and it'll show up here." />
          </div>
        ) : (
          newestFirst(takes).map((take) => (
            <MyRendersRow
              key={take.id}
              take={take}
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

function MyRendersRow({ take, onWatch }: { take: TakeRecord; onWatch: () => void }) {
  const { filePath, sceneHeading, takeNumber, duration, videoModel, createdAt, rating } = take.metadata;
  const about = [`Take ${takeNumber ?? "?"}`, `${Math.round(duration || 0)}s`, videoModel, dateOf(createdAt)];
  return (
    <MediaRow
      size="medium"
      title={`Scene ${take.sceneNumber}${sceneHeading ? ` — ${sceneHeading}` : ""}`}
      lines={[about.filter(Boolean).join(" · ")]}
      video={filePath}
      rating={rating}
      onPress={onWatch}
      tools={<span className={styles.watch}>Watch</span>}
    />
  );
}

function dateOf(createdAt: string | undefined): string {
  if (!createdAt) return "";
  return new Date(createdAt).toLocaleString(undefined, {
    month: "short",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
  });
}
