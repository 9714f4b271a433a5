import { Button } from "../kit/button.tsx";
import styles from "./tutorial.module.css";

export function TutorialIntroCard({ onWatch, onDismiss }: { onWatch: () => void; onDismiss: () => void }) {
  return (
    <aside className={styles.intro}>
      <span className={styles.sign}>🎬</span>
      <div>
        <b>New to Quillo Zurere?</b>
        <p>Watch the quick intro to get started fast.</p>
        <div className={styles.choices}>
          <Button size="small" tone="gold" onClick={onWatch}>
            Watch →
          </Button>
          <Button size="small" tone="quiet" onClick={onDismiss}>
            Dismiss
          </Button>
        </div>
      </div>
    </aside>
  );
}
