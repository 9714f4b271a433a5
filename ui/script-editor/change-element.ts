import type { ElementType } from "../../common/screenplay/document.ts";
import { setElementType } from "./element-commands.ts";
import { usePageStatus } from "./page-status.ts";

/** What menu and dropdown do with the chosen type. While the studio types, nothing. */
export function changeElementType(type: ElementType): void {
  const { view } = usePageStatus.getState();
  usePageStatus.setState({ dialog: null });
  if (!view?.editable) return;
  setElementType(type)(view.state, view.dispatch);
  view.focus();
}
