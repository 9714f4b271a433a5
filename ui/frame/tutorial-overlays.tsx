import { useEffect, useState } from "react";
import { tutorials } from "../../common/tutorials.ts";
import { onStudioEvent } from "../bridge.ts";
import { TutorialIntroCard } from "./tutorial-intro-card.tsx";
import { TutorialPlayer } from "./tutorial-player.tsx";
import { markTutorialSeen, shouldShowTutorialIntro } from "./tutorial-seen.ts";

export function TutorialOverlays() {
  const [isOffered, setOffered] = useState(false);
  const [videoId, setVideoId] = useState<string>();

  useEffect(() => {
    if (shouldShowTutorialIntro()) {
      markTutorialSeen();
      // Storage that keeps nothing would offer it at every start.
      setOffered(!shouldShowTutorialIntro());
    }
    return onStudioEvent("menu:tutorial", (id) => {
      setVideoId(id);
      markTutorialSeen();
      setOffered(false);
    });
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
