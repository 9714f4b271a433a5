import { useEffect, useState } from "react";
import { tutorials } from "../../common/tutorials.ts";
import { onStudioEvent } from "../bridge.ts";
import { TutorialIntroCard } from "./tutorial-intro-card.tsx";
import { TutorialPlayer } from "./tutorial-player.tsx";
import { markTutorialSeen, shouldShowTutorialIntro } from "./tutorial-seen.ts";

export function TutorialOverlays() {
  const [isFirstRun, setFirstRun] = useState(shouldShowTutorialIntro);
  const [videoId, setVideoId] = useState<string>();

  useEffect(() => {
    markTutorialSeen();
    return onStudioEvent("menu:tutorial", (id) => {
      setVideoId(id);
      setFirstRun(false);
    });
  }, []);

  return (
    <>
      {videoId && <TutorialPlayer key={videoId} videoId={videoId} onClose={() => setVideoId(undefined)} />}
      {isFirstRun && (
        <TutorialIntroCard
          onWatch={() => {
            setVideoId(tutorials[0].id);
            setFirstRun(false);
          }}
          onDismiss={() => setFirstRun(false)}
        />
      )}
    </>
  );
}
