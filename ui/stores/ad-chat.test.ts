import { expect, test } from "vitest";
import { useAdChatStore } from "./ad-chat.ts";

test("another film starts another conversation", () => {
  const chat = () => useAdChatStore.getState();
  chat().setMessages((messages) => [...messages, { id: "1", role: "user", content: "Hello", timestamp: 1 }]);
  chat().setIsExpanded(true);
  chat().setIsMaximized(true);
  expect(chat().messages.map(({ id }) => id)).toEqual(["opening", "1"]);
  chat().resetForProject();
  expect(chat()).toMatchObject({ messages: [{ id: "opening" }], isExpanded: false, isMaximized: true });
  expect(chat().messages).toHaveLength(1);
});
