import { useState } from "react";
import { Button, IconButton } from "../../kit/button.tsx";
import { Modal } from "../../kit/modal.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import styles from "./ad-review.module.css";
import { type ReviewPickerItem, useAdReviewStore } from "./ad-review.ts";

/** Stands over every room while the assistant has pictures to choose from. */
export function AdReviewModal() {
  const isOpen = useAdReviewStore((state) => state.isOpen);
  return isOpen && <OpenReview />;
}

function OpenReview() {
  const { title, subtitle, items, isRegenerating, problem, _select, _cancel, _requestRegenerate } =
    useAdReviewStore();
  const [notes, setNotes] = useState("");
  const columns = Math.min(4, Math.max(2, items.length));
  const regenerate = () => {
    _requestRegenerate(notes);
    setNotes("");
  };
  return (
    <Modal label={title} width={{ 2: 600, 3: 860, 4: 1080 }[columns]} onClose={_cancel}>
      <header className={styles.head}>
        <small>AD Review</small>
        <h2>{title}</h2>
        <IconButton icon="close" label="Cancel (Esc)" onClick={_cancel} />
        {subtitle && <p>{subtitle}</p>}
      </header>
      <div className={styles.options} style={{ gridTemplateColumns: `repeat(${columns}, 1fr)` }}>
        {isRegenerating
          ? Array.from({ length: items.length || 3 }, (_, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike.
              <div key={i} className={styles.waiting}>
                <Spinner />
                Generating option {i + 1}…
              </div>
            ))
          : items.map((item, i) => (
              <AdReviewOptionCard key={item.imagePath} item={item} number={i + 1} onUse={() => _select(i)} />
            ))}
      </div>
      {problem && (
        <p className={styles.problem} role="alert">
          {problem}
        </p>
      )}
      <footer className={styles.foot}>
        <textarea
          aria-label="Notes"
          rows={1}
          value={notes}
          placeholder="Notes for the AD — what do you want to change? (Enter to regenerate)"
          onChange={(event) => setNotes(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
            event.preventDefault();
            if (!isRegenerating && notes.trim()) regenerate();
          }}
        />
        <Button tone="quiet" onClick={_cancel}>
          Cancel
        </Button>
        <Button tone="gold" waiting={isRegenerating} onClick={regenerate}>
          {isRegenerating ? "Generating…" : notes.trim() ? "Regenerate with Notes" : "Regenerate All"}
        </Button>
      </footer>
    </Modal>
  );
}

function AdReviewOptionCard({
  item,
  number,
  onUse,
}: {
  item: ReviewPickerItem;
  number: number;
  onUse: () => void;
}) {
  return (
    <figure className={styles.option}>
      <button type="button" aria-label={`Use option ${number}`} onClick={onUse}>
        <Picture path={item.imagePath} alt={item.caption} />
        <b>{number}</b>
        <span>Use This One</span>
      </button>
      <figcaption>{item.caption}</figcaption>
      <Button size="small" onClick={onUse}>
        Use This One
      </Button>
    </figure>
  );
}
