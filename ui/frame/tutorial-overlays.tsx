import { useEffect, useState } from "react";
import { tutorials } from "../../common/tutorials.ts";
import { bridge, onStudioEvent } from "../bridge.ts";
import { TutorialIntroCard } from "./tutorial-intro-card.tsx";
import { TutorialPlayer } from "./tutorial-player.tsx";
import { markTutorialSeen, shouldShowTutorialIntro } from "./tutorial-seen.ts";

export function TutorialOverlays() {
  const [isOffered, setOffered] = useState(false);
  const [videoId, setVideoId] = useState<string>();

  useEffect(() => {
    let isGone = false;
    void hasIntroVideo().then((hasIt) => {
      if (isGone || !hasIt || !shouldShowTutorialIntro()) return;
      markTutorialSeen();
      // Storage that keeps nothing would offer it at every start.
      setOffered(!shouldShowTutorialIntro());
    });
    const stop = onStudioEvent("menu:tutorial", (id) => {
      setVideoId(id);
      markTutorialSeen();
      setOffered(false);
    });
    return () => {
      isGone = true;
      stop();
    };
  }, []);

  return (
    <>
      {videoId && <TutorialPlayer key={videoId} videoId={videoId} onClose={() => setVideoId(undefined)} />}
      {isOffered && (
        <TutorialIntroCard
          onWatch={() => {
            setVideoId(tutorials[0].id);
            setOffered(false);
          }}
          onDismiss={() => setOffered(false)}
        />
      )}
    </>
  );
}

async function hasIntroVideo(): Promise<boolean> {
  const video = await bridge()
    ?.tutorialGetVideoPath(tutorials[0].id)
    .catch(() => null);
  return Boolean(video?.success);
}
