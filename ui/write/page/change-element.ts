import { flushSync } from "react-dom";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { setElementType } from "./element-commands.ts";
import { usePageStatus } from "./page-status.ts";

/** What menu and dropdown do with the chosen type. While the studio types, nothing. */
export function changeElementType(type: ElementType): void {
  closeDialog();
  const { view, isTypingOut } = usePageStatus.getState();
  if (view?.editable && !isTypingOut) setElementType(type)(view.state, view.dispatch);
}

/** The very next letter belongs to the page again. */
export function closeDialog(): void {
  flushSync(() => usePageStatus.setState({ dialog: null }));
  usePageStatus.getState().view?.focus();
}
