import { Button } from "../../kit/button.tsx";
import { Icon, type IconName } from "../../kit/icon.tsx";
import type { CreationMethod } from "./creation.ts";
import styles from "./method-chooser.module.css";
import { usePortraitPrices } from "./portrait-price.ts";

const ways: { method: CreationMethod; icon: IconName; title: string; text: string }[] = [
  {
    method: "real-person",
    icon: "camera",
    title: "Cast a Real Person",
    text: "Upload photos and voice to create an AI actor from yourself or someone else",
  },
  {
    method: "describe",
    icon: "edit",
    title: "Describe with Text",
    text: "Write a description and AI will generate reference images",
  },
  {
    method: "ai-generate",
    icon: "sparkle",
    title: "AI Generate",
    text: "Use sliders and dropdowns to guide AI generation",
  },
  {
    method: "random",
    icon: "dice",
    title: "Random",
    text: "Generate a completely random actor with one click",
  },
];

export function CreationMethodChooser({
  waiting,
  onChoose,
  onCancel,
}: {
  /** The names of unfinished actors. */
  waiting: ReadonlyMap<CreationMethod, string>;
  onChoose: (method: CreationMethod) => void;
  onCancel: () => void;
}) {
  const prices = usePortraitPrices();
  return (
    <section className={styles.chooser} aria-label="Create new actor">
      <div className={styles.middle}>
        <h1>CREATE NEW ACTOR</h1>
        <p>Choose how you want to create your actor</p>
        {ways.map(({ method, icon, title, text }) => (
          <button
            key={method}
            type="button"
            className={styles.way}
            // Paints at once, the others ask first.
            data-tip={method === "random" ? prices.faceAndViews : undefined}
            onClick={() => onChoose(method)}
          >
            <Icon name={icon} size={24} />
            <b>{title}</b>
            <span>{text}</span>
            {waiting.has(method) && <small>Goes on with {waiting.get(method)}</small>}
          </button>
        ))}
        <Button tone="quiet" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </section>
  );
}
