import { useEffect, useRef } from "react";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { sceneName } from "../../../common/screenplay/scene-numbers.ts";
import { effectOf, nameOfTake, playableFile, realPath, type TakeRecord } from "../../../common/takes.ts";
import { counted } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Modal, ModalHeader } from "../../kit/modal.tsx";
import { PanelHeading } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Rating, ratingWords } from "../../kit/rating.tsx";
import { Signs } from "../../kit/signs.tsx";
import { ClipThumbnail } from "../../media/clip-media.tsx";
import { Player } from "../../media/player.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useTakesStore } from "../../stores/takes.ts";
import { runAction } from "../action.ts";
import { DirectionNotes } from "../direction/direction-notes.tsx";
import { toFilmAgain } from "../film-again.ts";
import { type Direction, useDirectRoom } from "../room-state.ts";
import { useCoverage } from "../run/coverage-mode.tsx";
import { useIsFilming } from "../run-progress.ts";
import { changeTakeRating, selectTake } from "./change-takes.ts";
import { importsView, pickupsView, useTakesIn } from "./scene-takes.ts";
import { useShownTake } from "./shown-take.ts";
import styles from "./take-review.module.css";

const close = () => useDirectRoom.setState({ isReviewOpen: false });

/** Takes are watched, rated and given a successor. While something is filmed, only that waits. */
export function TakeReview() {
  const isOpen = useDirectRoom((state) => state.isReviewOpen);
  const sceneNumber = useProjectStore((state) => state.selectedSceneNumber);
  return isOpen && sceneNumber !== null && <OpenReview key={sceneNumber} view={sceneNumber} />;
}

const noDirection: Direction = { directorNotes: "", castNotes: "", dpNotes: "", setNotes: "" };

function OpenReview({ view }: { view: number }) {
  const scenes = useProductionStore((state) => state.scenes);
  const take = useShownTake();
  const ofView = useTakesIn(view);
  const pickups = useTakesIn(pickupsView);
  // A pickup shot stays on the monitor whatever scene is selected.
  const isOfView = !take || ofView.includes(take);
  const [sceneNumber, takes] = isOfView ? [view, ofView] : [pickupsView, pickups];
  const direction = useDirectRoom((state) => state.reviewDirections[sceneNumber]) ?? noDirection;
  const isFilming = useIsFilming();
  const { isOn: isCoverage } = useCoverage(sceneNumber);
  const scene = scenes.find(({ number }) => number === sceneNumber);
  const heading = shownHeading(scene?.heading ?? take?.metadata.sceneHeading);
  const film = (action: Parameters<typeof runAction>[0]) => {
    close();
    // A pickup shot may be of another scene than the one that is selected.
    useProjectStore.getState().setSelectedScene(action.sceneNumber);
    void runAction(action);
  };

  return (
    <Modal label={`Takes of ${heading}`} width={1114} onClose={close}>
      <ModalHeader
        title={heading}
        subtitle={[
          scene ? sceneName(scenes, sceneNumber) : bins[sceneNumber],
          take && nameOfTake(take) + effectOf(take, takes),
        ]
          .filter(Boolean)
          .join(" · ")}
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
                  <Thumbnail
                    take={each}
                    effect={effectOf(each, takes)}
                    isCurrent={each === take}
                    onPress={() => selectTake(each.id)}
                  />
                </li>
              ))}
            </ol>
          )}
          <div className={styles.player}>
            {playableFile(take) ? (
              <Player
                key={take!.id}
                label={nameOfTake(take!)}
                path={playableFile(take)}
                autoPlay
                sign
                controls="times"
              />
            ) : (
              <p className={styles.nothing} data-neutral>
                <Signs>🎬</Signs> {take ? "No preview available for this take" : "No takes yet"}
              </p>
            )}
          </div>
          {take && <Verdict take={take} onFilmAgain={() => film(toFilmAgain(take))} />}
        </div>
        <div className={styles.next}>
          <PanelHeading title="Direction for next take" />
          <div className={styles.direction}>
            <DirectionNotes
              look="tall"
              examples="'Push in tighter on the close-up' · 'I want to feel the heat' · 'More handheld energy'"
              direction={direction}
              disabled={!scene}
              onChange={(changes) => {
                const { reviewDirections } = useDirectRoom.getState();
                const changed = { ...reviewDirections, [sceneNumber]: { ...direction, ...changes } };
                useDirectRoom.setState({ reviewDirections: changed });
              }}
            />
          </div>
          {scene && (
            <Button
              tone="gold"
              size="large"
              disabled={isFilming}
              onClick={() => film({ sceneNumber, notes: { ...direction, singleSceneOnly: true } })}
            >
              {isCoverage
                ? "🎬 Film Coverage"
                : `🎬 ACTION — Take ${useTakesStore.getState().getNextTakeNumber(sceneNumber)}`}
            </Button>
          )}
          <Button onClick={close}>Done</Button>
        </div>
      </div>
    </Modal>
  );
}

const bins: Record<number, string> = { [importsView]: "Imported Takes", [pickupsView]: "Pickup Shots" };

function Thumbnail({
  take,
  effect,
  isCurrent,
  onPress,
}: {
  take: TakeRecord;
  effect: string;
  isCurrent: boolean;
  onPress: () => void;
}) {
  const { rating } = take.metadata;
  const thumbnailPath = realPath(take.metadata.thumbnailPath);
  const file = playableFile(take);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (isCurrent) button.current?.scrollIntoView({ block: "nearest", inline: "center" });
  }, [isCurrent]);
  return (
    <button
      ref={button}
      type="button"
      className={styles.thumbnail}
      data-rating={rating}
      aria-current={isCurrent || undefined}
      aria-label={nameOfTake(take) + effect}
      onClick={onPress}
    >
      {thumbnailPath ? <Picture path={thumbnailPath} alt="" /> : file && <ClipThumbnail filePath={file} />}
      <b>
        {take.takeNumber}
        {effect}
      </b>
      <Rating rating={rating} onPicture />
    </button>
  );
}

/** What the render warned of, and what the director says to it. */
function Verdict({ take, onFilmAgain }: { take: TakeRecord; onFilmAgain: () => void }) {
  const { renderWarnings = [], rating, plan } = take.metadata;
  const isFilming = useIsFilming();
  const isInScript = useProductionStore(({ scenes }) =>
    scenes.some(({ number }) => number === take.sceneNumber),
  );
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
      {Boolean(plan) && isInScript && (
        <Button tone="quiet" size="small" disabled={isFilming} onClick={onFilmAgain}>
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
