import { createStore } from "./create-store.ts";

/** The conversation with the Assistant Director. */
export interface AdChatStore {
  messages: AdChatMessage[];
  isExpanded: boolean;
  isMinimized: boolean;
  isMaximized: boolean;

  setMessages(messages: AdChatMessage[] | ((messages: AdChatMessage[]) => AdChatMessage[])): void;
  setIsExpanded(isExpanded: boolean): void;
  setIsMinimized(isMinimized: boolean): void;
  setIsMaximized(isMaximized: boolean): void;
  /** Another film, another conversation. */
  resetForProject(): void;
}

export interface AdChatMessage {
  id: string;
  role: "assistant" | "user";
  content: string;
  /** Milliseconds. */
  timestamp: number;
}

export const useAdChatStore = createStore<AdChatStore>((set) => ({
  messages: [adChatOpeningMessage()],
  isExpanded: false,
  isMinimized: false,
  isMaximized: false,

  setMessages: (next) =>
    set(({ messages }) => ({ messages: typeof next === "function" ? next(messages) : next })),
  setIsExpanded: (isExpanded) => set({ isExpanded }),
  setIsMinimized: (isMinimized) => set({ isMinimized }),
  setIsMaximized: (isMaximized) => set({ isMaximized }),
  resetForProject: () => set({ messages: [adChatOpeningMessage()], isExpanded: false }),
}));

function adChatOpeningMessage(): AdChatMessage {
  return {
    id: "opening",
    role: "assistant",
    content: "I know your project and I'm ready to work. What shall we shoot?",
    timestamp: Date.now(),
  };
}
