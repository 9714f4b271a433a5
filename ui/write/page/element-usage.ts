import { Plugin } from "prosemirror-state";
import { fireWindowEvent } from "../../window-events.ts";
import { pageBlocks } from "./schema.ts";

const counted = new Set(["scene_heading", "general", "action", "character", "dialogue"]);

/** Tells the challenges which kinds of line the writer has finished, each kind once while the page is open. */
export function elementUsagePlugin(): Plugin {
  return new Plugin({
    view(view) {
      const reported = new Set<string>();
      let hasConversation = false;
      const listen = (event: KeyboardEvent) => {
        const line = view.state.selection.$from.parent;
        const type = line.type.name;
        if (event.key !== "Enter" || !counted.has(type) || line.textContent.trim() === "") return;
        if (!reported.has(type)) {
          reported.add(type);
          fireWindowEvent("screenplay_element_added", { type });
        }
        if (hasConversation || !reported.has("dialogue")) return;
        hasConversation = pageBlocks(view.state.doc).some(
          (block) => block.type === "character" && block.text.trim() !== "",
        );
        if (hasConversation) fireWindowEvent("screenplay_element_added", { type: "character_and_dialogue" });
      };
      // Before the editor sees the key, while the finished line is still the current one.
      view.dom.addEventListener("keydown", listen, true);
      return { destroy: () => view.dom.removeEventListener("keydown", listen, true) };
    },
  });
}
