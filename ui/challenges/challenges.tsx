import { useEffect, useEffectEvent, useRef, useState } from "react";
import { activeChallenges } from "../../common/challenges.ts";
import { onStudioEvent } from "../bridge.ts";
import { isModalOpen } from "../kit/layers.ts";
import { useAuthStore } from "../stores/auth.ts";
import { onWindowEvent } from "../window-events.ts";
import { usePageStatus } from "../write/page/page-status.ts";
import { ChallengeCompleteOverlay } from "./challenge-complete-overlay.tsx";
import { ChallengeIntroDialog } from "./challenge-intro-dialog.tsx";
import { useChallengeProgress } from "./challenge-progress.ts";
import { type CompletedChallenge, payForChallenge, readCompleted } from "./completions.ts";
import { followChallengeSteps } from "./follow-steps.ts";

/** So long without a letter, and a writer has stopped for a moment. */
const writersPause = 4000;

/** Leads newcomers to their first film: offers a challenge at the start, notices when it is done, and celebrates. */
export function Challenges() {
  const userId = useAuthStore((state) => state.user?.id);
  const [offered, setOffered] = useState<string>();
  const [celebrated, setCelebrated] = useState<CompletedChallenge>();
  const wasOffered = useRef(false);

  const offer = useEffectEvent((challengeId: string) => {
    wasOffered.current = true;
    setOffered(challengeId);
  });

  useEffect(followChallengeSteps, []);
  useEffect(() => onStudioEvent("menu:challenge", (id) => offer(id)), []);
  useEffect(() => {
    if (!userId) return;
    const progress = useChallengeProgress.getState();
    progress.forgetCompleted();
    const before = readCompleted(userId);
    let timer: ReturnType<typeof setTimeout>;
    let isGone = false;
    let lastWordAt = 0;
    const noteKey = () => {
      lastWordAt = Date.now();
    };
    addEventListener("keydown", noteKey, true);

    void before.then((ids) => {
      if (!ids || isGone) return;
      progress.addCompleted(ids);
      timer = setTimeout(offerNext, 3000);
    });
    function offerNext(): void {
      const { completed } = useChallengeProgress.getState();
      const next = activeChallenges.find(({ id }) => !completed.has(id));
      if (!next || wasOffered.current) return;
      const { isTypingOut, isLiveWriting } = usePageStatus.getState();
      if (isTypingOut || isLiveWriting) lastWordAt = Date.now();
      // Whoever names a film, answers a question, writes, or sees their first scene being written is not interrupted.
      if (isModalOpen() || Date.now() - lastWordAt < writersPause) timer = setTimeout(offerNext, 500);
      else offer(next.id);
    }

    const stop = onWindowEvent("challenge:complete", async (challenge) => {
      // It may have been completed on an earlier day, and the backend has not said so yet.
      if ((await before)?.includes(challenge.challengeId) || isGone) return;
      // The offer may still lie there, over the take that has answered it.
      setOffered((id) => (id === challenge.challengeId ? undefined : id));
      setCelebrated(challenge);
      await payForChallenge(userId, challenge);
    });
    return () => {
      isGone = true;
      clearTimeout(timer);
      removeEventListener("keydown", noteKey, true);
      stop();
    };
  }, [userId]);

  return (
    <>
      {offered && <ChallengeIntroDialog challengeId={offered} onClose={() => setOffered(undefined)} />}
      {celebrated && <ChallengeCompleteOverlay {...celebrated} onClose={() => setCelebrated(undefined)} />}
    </>
  );
}
