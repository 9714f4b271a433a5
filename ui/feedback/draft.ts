import { backendClient } from "../backend.ts";
import { useAccountStore } from "../stores/account.ts";
import { useAuthStore } from "../stores/auth.ts";
import { createStore } from "../stores/create-store.ts";

/** The message that is being written. It waits while its author looks something up in another room. */
export interface FeedbackDraft {
  author: string | undefined;
  isOpen: boolean;
  text: string;
  /** In the order they were chosen. */
  tags: string[];
  isSending: boolean;
  hasFailed: boolean;
}

const blank = { isOpen: false, text: "", tags: [], isSending: false, hasFailed: false };

export const useFeedbackDraft = createStore<FeedbackDraft>(() => ({ author: undefined, ...blank }));

export function resetDraft(): void {
  useFeedbackDraft.setState(blank);
}

export function toggleTag(tag: string): void {
  const { tags } = useFeedbackDraft.getState();
  const others = tags.filter((each) => each !== tag);
  useFeedbackDraft.setState({ tags: others.length < tags.length ? others : [...tags, tag] });
}

/** Tells whether it was sent. The words stay until they are. */
export async function sendFeedback(): Promise<boolean> {
  const { text, tags, isSending } = useFeedbackDraft.getState();
  const message = text.trim();
  if (!message || isSending) return false;
  useFeedbackDraft.setState({ isSending: true, hasFailed: false });
  const { user, profile } = useAuthStore.getState();
  const { error } = await backendClient.from("beta_feedback").insert({
    user_id: user?.id ?? null,
    user_email: profile?.email || useAccountStore.getState().userEmail || user?.email || null,
    message,
    tags,
    app_version: import.meta.env.STUDIO_VERSION ?? "0.1.0",
    platform: navigator.platform || "unknown",
  });
  if (error) {
    console.error("[feedback] insert failed:", error.message);
    useFeedbackDraft.setState({ isSending: false, hasFailed: true });
  } else resetDraft();
  return !error;
}
