import { DOMSerializer } from "prosemirror-model";
import { usePageStatus } from "./page-status.ts";
import { screenplaySchema } from "./schema.ts";
import { noteParentheses } from "./script-page.ts";

/** Prints the script and nothing else of the window. */
export function printScript(): void {
  const { view, plainText } = usePageStatus.getState();
  if (!view) return;
  const sheet = document.createElement("div");
  sheet.className = "printed-screenplay screenplay";
  if (plainText !== null) sheet.textContent = plainText;
  else sheet.append(DOMSerializer.fromSchema(screenplaySchema).serializeFragment(view.state.doc.content));
  for (const line of sheet.querySelectorAll(".parenthetical")) noteParentheses(line, line.textContent);

  document.body.append(sheet);
  document.body.classList.add("printing-screenplay");
  const end = () => {
    document.body.classList.remove("printing-screenplay");
    sheet.remove();
  };
  window.addEventListener("afterprint", end, { once: true });
  window.print();
}
