import { useEffect, useState } from "react";
import { tutorials } from "../../common/tutorials.ts";
import { bridge } from "../bridge.ts";
import { IconButton } from "../kit/button.tsx";
import { Modal } from "../kit/modal.tsx";
import { Spinner } from "../kit/spinner.tsx";
import { Player } from "../media/player.tsx";
import styles from "./tutorial.module.css";

export function TutorialPlayer({ videoId, onClose }: { videoId: string; onClose: () => void }) {
  const tutorial = tutorials.find((each) => each.id === videoId) ?? tutorials[0];
  const path = useTutorialPath(videoId);
  const [isExpanded, setExpanded] = useState(false);
  return (
    <Modal
      label={`Tutorial: ${tutorial.title}`}
      place={isExpanded ? "fill" : "tall"}
      width={isExpanded ? "100%" : "min(440px, 96vw)"}
      onClose={onClose}
    >
      <div className={styles.tutorial} data-expanded={isExpanded ? "" : undefined}>
        <Player
          label={tutorial.title}
          path={path ?? undefined}
          autoPlay
          sign
          canMute
          restsAfter={isExpanded ? 3 : undefined}
        >
          {path === null && (
            <p className={styles.missing}>
              <b>Tutorial video not found</b>
              Make sure the app has been built or the video is in resources/tutorials/
            </p>
          )}
          {path === undefined && (
            <p className={styles.missing}>
              <Spinner size={24} />
              Loading…
            </p>
          )}
        </Player>
        <header className={styles.header}>
          <div>
            <small>Tutorial</small>
            <h2>{tutorial.title}</h2>
          </div>
          <IconButton
            icon={isExpanded ? "shrink" : "expand"}
            label={isExpanded ? "Minimize" : "Expand"}
            onClick={() => setExpanded(!isExpanded)}
          />
          <IconButton icon="close" label="Close (Esc)" onClick={onClose} />
        </header>
        {!isExpanded && <p className={styles.description}>{tutorial.description}</p>}
      </div>
    </Modal>
  );
}

/** Undefined until it is known, null when there is no such video. */
function useTutorialPath(videoId: string): string | null | undefined {
  const [path, setPath] = useState<string | null>();
  useEffect(() => {
    let isWanted = true;
    const answer = bridge()?.tutorialGetVideoPath(videoId) ?? Promise.reject();
    answer
      .then((video) => (video.success ? video.path : null))
      .catch(() => null)
      .then((path) => isWanted && setPath(path));
    return () => {
      isWanted = false;
    };
  }, [videoId]);
  return path;
}
