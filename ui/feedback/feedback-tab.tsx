import { useEffect, useState } from "react";
import { counted } from "../../common/words.ts";
import { Button } from "../kit/button.tsx";
import { EmptyState } from "../kit/panel.tsx";
import { Spinner } from "../kit/spinner.tsx";
import { useAuthStore } from "../stores/auth.ts";
import { Composer } from "./composer.tsx";
import { DirectorMemo } from "./director-memo.tsx";
import { resetDraft, sendFeedback, useFeedbackDraft } from "./draft.ts";
import styles from "./feedback.module.css";
import { Message } from "./message.tsx";
import { useMessages } from "./messages.ts";
import { UpdateCheck } from "./update-check.tsx";

/** Where users and the people behind the studio write to each other. */
export function FeedbackTab() {
  const { messages, isLoading, load, look } = useMessages();
  const [isRefreshing, setRefreshing] = useState(false);
  const isWriting = useFeedbackDraft((state) => state.isOpen);
  const author = useAuthStore((state) => state.user?.id);

  useEffect(() => {
    if (useFeedbackDraft.getState().author === author) return;
    resetDraft();
    useFeedbackDraft.setState({ author });
  }, [author]);
  useEffect(() => {
    if (!isLoading && messages?.length === 0) useFeedbackDraft.setState({ isOpen: true });
  }, [isLoading, messages]);

  async function refresh(): Promise<void> {
    setRefreshing(true);
    await look();
    setRefreshing(false);
  }

  return (
    <div className={styles.room}>
      <section className={styles.letters}>
        <header className={styles.header}>
          <div>
            <h2>Your Messages</h2>
            {!isLoading && messages && <small>{countOf(messages.length)}</small>}
          </div>
          <Button
            size="small"
            icon="refresh"
            data-tip="Check for new replies"
            waiting={isRefreshing}
            onClick={refresh}
          >
            {isRefreshing ? "Checking…" : "Refresh"}
          </Button>
          <UpdateCheck />
          {!isWriting && (
            <Button
              size="small"
              tone="gold"
              icon="plus"
              onClick={() => useFeedbackDraft.setState({ isOpen: true })}
            >
              New
            </Button>
          )}
        </header>
        <div className={styles.list}>
          {isLoading ? (
            <p className={styles.waiting}>
              <Spinner /> Loading…
            </p>
          ) : !messages ? (
            <EmptyState
              icon="mail"
              title="Your messages can't be read right now."
              text="They show up here as soon as there is a connection."
            />
          ) : messages.length === 0 ? (
            <EmptyState icon="mail" title="No messages yet." text="Send your first one below." />
          ) : (
            messages.map((message) => <Message key={message.id} {...message} />)
          )}
        </div>
        {isWriting && (
          <Composer
            onClose={messages?.length === 0 ? undefined : resetDraft}
            onSend={async () => {
              if (await sendFeedback()) await load();
            }}
          />
        )}
      </section>
      <DirectorMemo />
    </div>
  );
}

function countOf(messages: number): string {
  if (messages === 0) return "Nothing sent yet";
  return counted(messages, "message");
}
