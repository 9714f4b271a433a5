import { useEffect, useEffectEvent, useState } from "react";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { playableFile, realPath, type TakeRecord } from "../../../common/takes.ts";
import { counted } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Modal, ModalHeader } from "../../kit/modal.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Rating, ratingWords } from "../../kit/rating.tsx";
import { ClipThumbnail } from "../../media/clip-media.tsx";
import { Player } from "../../media/player.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { runAction, toFilmAgain } from "../action.ts";
import { type Direction, DirectionNotes } from "../direction/direction-notes.tsx";
import { useDirectRoom } from "../room-state.ts";
import { useIsFilming } from "../run-progress.ts";
import { changeTakeRating } from "./change-takes.ts";
import { useTakesIn } from "./scene-takes.ts";
import styles from "./take-review.module.css";

const close = () => useDirectRoom.setState({ isReviewOpen: false });

/** A take that has just arrived is watched, rated and given a successor. Nothing else is filmed meanwhile. */
export function TakeReview() {
  const isOpen = useDirectRoom((state) => state.isReviewOpen);
  const sceneNumber = useProjectStore((state) => state.selectedSceneNumber);
  const isFilming = useIsFilming();
  useEffect(() => {
    if (isFilming) close();
  }, [isFilming]);
  return (
    isOpen && !isFilming && sceneNumber !== null && <OpenReview key={sceneNumber} sceneNumber={sceneNumber} />
  );
}

/** The scene whose takes somebody is watching as they come; null when nobody is. */
export function useReviewedScene(): number | null {
  const isOpen = useDirectRoom((state) => state.isReviewOpen);
  const sceneNumber = useProjectStore((state) => state.selectedSceneNumber);
  return isOpen ? sceneNumber : null;
}

const noDirection: Direction = { directorNotes: "", castNotes: "", dpNotes: "", setNotes: "" };

function OpenReview({ sceneNumber }: { sceneNumber: number }) {
  const scenes = useProductionStore((state) => state.scenes);
  const takes = useTakesIn(sceneNumber);
  const newest = takes.at(-1);
  const [chosenId, choose] = useState(useDirectRoom.getState().selectedTakeId);
  const [direction, setDirection] = useState(noDirection);
  const take = takes.find(({ id }) => id === chosenId) ?? newest;

  const takeUpNewest = useEffectEvent(() => {
    if (!newest) return;
    choose(newest.id);
    setDirection(noDirection);
  });
  const [count, setCount] = useState(takes.length);
  useEffect(() => {
    if (takes.length > count) takeUpNewest();
    setCount(takes.length);
  }, [takes.length, count]);

  const scene = scenes.find(({ number }) => number === sceneNumber);
  const heading = scene?.heading ?? newest?.metadata.sceneHeading ?? "";
  const film = (action: Parameters<typeof runAction>[0]) => {
    close();
    void runAction(action);
  };

  return (
    <Modal label={`Takes of ${heading}`} width={1114} onClose={close}>
      <ModalHeader
        title={heading}
        subtitle={scene ? sceneName(scenes, sceneNumber) : "Pickup Shots"}
        onClose={close}
      >
        <span className={styles.count}>{counted(takes.length, "take")}</span>
      </ModalHeader>
      <div className={styles.review}>
        <div className={styles.film}>
          {takes.length > 0 && (
            <ol className={styles.strip} aria-label="Takes">
              {takes.map((each) => (
                <li key={each.id}>
                  <Thumbnail take={each} isCurrent={each === take} onPress={() => choose(each.id)} />
                </li>
              ))}
            </ol>
          )}
          <div className={styles.player}>
            {playableFile(take) ? (
              <Player
                key={take!.id}
                label={`Take ${take!.takeNumber}`}
                path={playableFile(take)}
                autoPlay
                sign
                controls="times"
              />
            ) : (
              <p className={styles.nothing} data-neutral>
                🎬 {take ? "No preview available for this take" : "No takes yet"}
              </p>
            )}
          </div>
          {take && <Verdict take={take} onFilmAgain={() => film(toFilmAgain(take))} />}
        </div>
        <div className={styles.next}>
          <PanelHeading title="Direction for next take" />
          <DirectionNotes
            look="tall"
            examples="'Push in tighter on the close-up' · 'I want to feel the heat' · 'More handheld energy'"
            direction={direction}
            onChange={(changes) => setDirection({ ...direction, ...changes })}
          />
          <span className={styles.between} />
          {scene && (
            <Button
              tone="gold"
              size="large"
              onClick={() => film({ sceneNumber, notes: { ...direction, singleSceneOnly: true } })}
            >
              🎬 ACTION — Take {takes.length + 1}
            </Button>
          )}
          <Button onClick={close}>Done</Button>
        </div>
      </div>
    </Modal>
  );
}

function Thumbnail({
  take,
  isCurrent,
  onPress,
}: {
  take: TakeRecord;
  isCurrent: boolean;
  onPress: () => void;
}) {
  const { rating } = take.metadata;
  const thumbnailPath = realPath(take.metadata.thumbnailPath);
  const file = playableFile(take);
  return (
    <button
      type="button"
      className={styles.thumbnail}
      data-rating={rating}
      aria-current={isCurrent || undefined}
      aria-label={`Take ${take.takeNumber}`}
      onClick={onPress}
    >
      {thumbnailPath ? (
        <Picture path={thumbnailPath} alt="" />
      ) : file ? (
        <ClipThumbnail filePath={file} />
      ) : (
        <b>T{take.takeNumber}</b>
      )}
      <Rating rating={rating} onPicture />
    </button>
  );
}

/** What the render warned of, and what the director says to it. */
function Verdict({ take, onFilmAgain }: { take: TakeRecord; onFilmAgain: () => void }) {
  const { renderWarnings = [], rating, plan } = take.metadata;
  return (
    <div className={styles.verdict}>
      {renderWarnings.length > 0 && (
        <section className={styles.warned}>
          <Icon name="warning" />
          <div>
            <b>Rendered with warnings</b>
            <ul>
              {renderWarnings.map((warning) => (
                <li key={warning}>{warning}</li>
              ))}
            </ul>
          </div>
        </section>
      )}
      {Boolean(plan) && (
        <Button tone="quiet" size="small" onClick={onFilmAgain}>
          🔒 Re-render — same plan (skip re-planning)
        </Button>
      )}
      <div className={styles.ratings}>
        {(["green", "yellow", "red"] as const).map((each) => (
          <Button
            key={each}
            size="large"
            aria-pressed={rating === each}
            data-rating={each}
            onClick={() => void changeTakeRating(take, each)}
          >
            <Rating rating={each} worded /> {ratingWords[each]}
          </Button>
        ))}
      </div>
    </div>
  );
}
