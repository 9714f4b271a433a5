import { formatRelativeTime } from "../../common/words.ts";
import { Badge } from "../kit/chip.tsx";
import { Signs } from "../kit/signs.tsx";
import styles from "./feedback.module.css";
import type { FeedbackMessage } from "./messages.ts";
import { feedbackTagLabels } from "./tags.ts";

export function Message({ message, tags, reply, replied_at, created_at }: FeedbackMessage) {
  return (
    <article className={styles.message}>
      <header>
        {tags?.map((tag) => (
          <Badge key={tag}>{feedbackTagLabels[tag] ?? tag}</Badge>
        ))}
        <time dateTime={created_at}>{formatRelativeTime(created_at)}</time>
      </header>
      <p>{message}</p>
      {reply && (
        <div className={styles.reply}>
          <header>
            <b>
              <Signs>📽</Signs> Director's Reply
            </b>
            {replied_at && <time dateTime={replied_at}>{formatRelativeTime(replied_at)}</time>}
          </header>
          <p>{reply}</p>
        </div>
      )}
    </article>
  );
}
