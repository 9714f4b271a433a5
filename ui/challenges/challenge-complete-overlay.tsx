import { useEffect, useEffectEvent } from "react";
import { Button } from "../kit/button.tsx";
import { Modal } from "../kit/modal.tsx";
import { Signs } from "../kit/signs.tsx";
import styles from "./challenges.module.css";
import { Confetti } from "./confetti.tsx";

export interface ChallengeCompleteProps {
  challengeNumber: number;
  title: string;
  points: number;
  onClose: () => void;
}

/** Celebrates for a few seconds. The very first film is something special. */
export function ChallengeCompleteOverlay({
  challengeNumber,
  title,
  points,
  onClose,
}: ChallengeCompleteProps) {
  const isFirstFilm = challengeNumber === 1;
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const timer = setTimeout(() => close(), 6000);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Modal label={`Challenge ${challengeNumber} Complete`} width={400} onClose={onClose}>
      {isFirstFilm && <Confetti />}
      <div className={styles.complete}>
        <span className={styles.sign}>{isFirstFilm ? "🎬" : "🏆"}</span>
        <small>{`Challenge ${challengeNumber} Complete`}</small>
        <h2>{title}</h2>
        {isFirstFilm && <p>You just made a film.</p>}
        <b>
          <Signs>{`★ +${points} ZRT earned`}</Signs>
        </b>
        <Button tone="gold" size="large" onClick={onClose}>
          Keep Filming
        </Button>
      </div>
    </Modal>
  );
}
