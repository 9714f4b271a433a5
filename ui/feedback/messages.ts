import { useEffect, useEffectEvent, useRef, useState } from "react";
import { backendClient } from "../backend.ts";
import { useAuthStore } from "../stores/auth.ts";

/** What the user wrote to the people behind the studio, and what they answered. */
export interface FeedbackMessage {
  id: string;
  message: string;
  tags: string[] | null;
  reply: string | null;
  replied_at: string | null;
  created_at: string;
}

const betweenLooks = 15_000;

/** Newest first, and null until the backend has said which there are. Answers show up by themselves while this is in
 *  use. */
export function useMessages() {
  const userId = useAuthStore((state) => state.user?.id);
  const [messages, setMessages] = useState<FeedbackMessage[] | null>(null);
  const [isLoading, setLoading] = useState(true);
  const lastAsked = useRef(0);

  /** Gets the messages again without taking away those on show. What fails changes nothing. */
  async function look(): Promise<void> {
    if (!userId) return;
    const asked = ++lastAsked.current;
    const { data } = await backendClient
      .from("beta_feedback")
      .select("id,message,tags,reply,replied_at,created_at")
      .eq("user_id", userId)
      .order("created_at", { ascending: false })
      .limit(50);
    if (data && asked === lastAsked.current) setMessages(data);
  }

  async function load(): Promise<void> {
    setLoading(true);
    await look();
    setLoading(false);
  }

  const begin = useEffectEvent(load);
  const lookAgain = useEffectEvent(look);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every user has messages of their own.
  useEffect(() => {
    void begin();
    const timer = setInterval(() => void lookAgain(), betweenLooks);
    return () => clearInterval(timer);
  }, [userId]);

  return { messages, isLoading, load, look };
}
