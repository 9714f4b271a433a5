import { useEffect, useState } from "react";
import { onStudioEvent } from "../bridge.ts";
import { TutorialIntroCard } from "./tutorial-intro-card.tsx";
import { TutorialPlayer } from "./tutorial-player.tsx";
import { markTutorialSeen, shouldShowTutorialIntro } from "./tutorials.ts";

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
            setVideoId("the-basics");
            setFirstRun(false);
          }}
          onDismiss={() => setFirstRun(false)}
        />
      )}
    </>
  );
}
