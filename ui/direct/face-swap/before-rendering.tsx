import { Icon } from "../../kit/icon.tsx";
import styles from "./face-swap.module.css";

const worksWell = [
  "Front-facing close-ups",
  "Single face in shot",
  "Clear portrait photos",
  "Body & clothing preserved",
  "Static or slow-moving shots",
];
const limitations = [
  "Profile / turned-away faces",
  "Multiple faces in frame",
  "Fast motion or blur",
  "Sunglasses / face obscured",
  "Quality drops at head turns",
];

/** What a face swap can do and what it can't. */
export function BeforeRendering() {
  return (
    <section>
      <h3>Step 3 — Before you render</h3>
      <div className={styles.tips}>
        <Tips title="Works well" icon="check" tips={worksWell} />
        <Tips title="Limitations" icon="close" tips={limitations} />
      </div>
      <small>Runtime: ~2–4 min. Result added as a new FX take — original is never modified.</small>
    </section>
  );
}

function Tips({ title, icon, tips }: { title: string; icon: "check" | "close"; tips: string[] }) {
  return (
    <div>
      <h4>{title}</h4>
      <ul data-sign={icon}>
        {tips.map((tip) => (
          <li key={tip}>
            <Icon name={icon} size={12} /> {tip}
          </li>
        ))}
      </ul>
    </div>
  );
}
