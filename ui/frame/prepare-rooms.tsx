import { Activity, type ReactNode } from "react";
import { createRoot } from "react-dom/client";

/** What is drawn for the first time takes up to twice as long, and that would be while a room opens. So the rooms are
 *  drawn once where nobody sees them, a few milliseconds at a time, and forgotten. */
export function prepareRooms(rooms: ReactNode): () => void {
  // In a document without a window no picture is loaded and no take plays.
  const root = createRoot(document.implementation.createHTMLDocument().body);
  // Hidden like this they neither ask for anything nor listen.
  let end: ReturnType<typeof setTimeout>;
  const idle = requestIdleCallback(() => {
    root.render(<Activity mode="hidden">{rooms}</Activity>);
    end = setTimeout(() => root.unmount(), 3000);
  });
  return () => {
    cancelIdleCallback(idle);
    clearTimeout(end);
    root.unmount();
  };
}
