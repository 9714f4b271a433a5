import { createRoot } from "react-dom/client";
import { cancellingButton, type MessageBoxOptions } from "../../common/chrome.ts";
import { MessageBox } from "./message-box.tsx";

/** The window's own questions, where a web page would call `confirm` and `alert`. They answer later: nothing in
 *  the studio stands still meanwhile. */

export async function confirmWithUser(message: string): Promise<boolean> {
  return (await ask({ type: "question", message, buttons: ["OK", "Cancel"] })) === 0;
}

export async function tellUser(message: string): Promise<void> {
  await ask({ type: "warning", message });
}

/** The position of the pressed button. */
function ask(options: MessageBoxOptions): Promise<number> {
  return new Promise((resolve) => {
    const host = document.createElement("div");
    document.body.append(host);
    const root = createRoot(host);
    const answer = (response = cancellingButton(options)) => {
      root.unmount();
      host.remove();
      resolve(response);
    };
    root.render(<MessageBox options={options} onAnswer={answer} />);
  });
}
