import { Button, IconButton } from "../kit/button.tsx";
import { Chip } from "../kit/chip.tsx";
import { ErrorBox } from "../kit/panel.tsx";
import { TextArea } from "../kit/text-field.tsx";
import { toggleTag, useFeedbackDraft } from "./draft.ts";
import styles from "./feedback.module.css";
import { feedbackTagLabels } from "./tags.ts";

/** Where there is nothing else to see it stays open, and has no `onClose`. */
export function Composer({ onClose, onSend }: { onClose?: () => void; onSend: () => void }) {
  const { text, tags, isSending, hasFailed } = useFeedbackDraft();
  return (
    <form
      className={styles.composer}
      onSubmit={(event) => {
        event.preventDefault();
        onSend();
      }}
    >
      {onClose && (
        <header>
          <b>New Message</b>
          <IconButton icon="close" size="small" label="Close" onClick={onClose} />
        </header>
      )}
      <div className={styles.tags}>
        {Object.entries(feedbackTagLabels).map(([tag, label]) => (
          <Chip key={tag} selected={tags.includes(tag)} onClick={() => toggleTag(tag)}>
            {label}
          </Chip>
        ))}
      </div>
      <TextArea
        aria-label="Message"
        rows={4}
        // It was asked for.
        autoFocus={onClose !== undefined}
        placeholder="Be brutal. We can take it."
        value={text}
        onChange={(text) => useFeedbackDraft.setState({ text })}
      />
      {hasFailed && <ErrorBox message="Failed to send. Check your connection and try again." />}
      <footer>
        <small>{text && `${text.length} chars`}</small>
        <Button type="submit" tone="gold" icon="send" waiting={isSending} disabled={!text.trim()}>
          {isSending ? "Sending…" : "Send"}
        </Button>
      </footer>
    </form>
  );
}
