import type { ReactNode } from "react";
import { PanelHeading } from "../kit/panel.tsx";

/** One family of building blocks. */
export function Shown({
  title,
  wide = false,
  children,
}: {
  title: string;
  wide?: boolean;
  children: ReactNode;
}) {
  return (
    <section aria-label={title} data-wide={wide ? "" : undefined}>
      <PanelHeading title={title} />
      {children}
    </section>
  );
}

export const longName = "EXT. HARBOUR OF THE OLD FISHING VILLAGE BEHIND THE LIGHTHOUSE - JUST BEFORE DAWN";

export const sunset = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><defs><radialGradient id="s" cx=".7" cy=".2" r="1"><stop stop-color="#f5a94a"/><stop offset=".3" stop-color="#b5502b"/><stop offset="1" stop-color="#0b0b18"/></radialGradient></defs><path fill="url(#s)" d="M0 0h160v90H0z"/></svg>`,
)}`;
