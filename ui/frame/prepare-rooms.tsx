import { Activity, type ReactNode } from "react";
import { createRoot } from "react-dom/client";

/** Whatever the window draws for the first time takes up to twice as long, and that would be while a room opens. So the
 *  rooms, and the fonts and the player that they need, are drawn once out of sight, as soon as there is time. */
export function prepareRooms(rooms: ReactNode): () => void {
  // In a document without a window no picture is loaded and no take plays.
  const root = createRoot(document.implementation.createHTMLDocument().body);
  let end: ReturnType<typeof setTimeout>;
  const idle = requestIdleCallback(() => {
    // Nor do hidden rooms ask for anything, or listen.
    root.render(<Activity mode="hidden">{rooms}</Activity>);
    drawSample();
    end = setTimeout(() => root.unmount(), 3000);
  });
  return () => {
    cancelIdleCallback(idle);
    clearTimeout(end);
    root.unmount();
  };
}

function drawSample(): void {
  const sample = document.createElement("div");
  sample.style = "position: fixed; visibility: hidden; contain: strict";
  sample.append(document.createElement("video"));
  for (const size of [11, 12, 13, 14, 15]) {
    for (const weight of [400, 500, 600, 700]) {
      const words = document.createElement("span");
      words.style = `font-size: ${size}px; font-weight: ${weight}`;
      words.textContent = "Words →";
      sample.append(words);
    }
  }
  document.body.append(sample);
  sample.getBoundingClientRect();
  sample.remove();
}
