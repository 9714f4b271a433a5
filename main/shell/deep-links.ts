import type { DesktopWindow } from "../../desktop/desktop.ts";

export const urlSchemes = ["quillokestrane", "daredizevero"];

/** Links that the system opens with the program, such as the end of a sign-in in the browser. */
export interface DeepLinks {
  /** Delivers the link now, or as soon as the window's page has loaded. Only the latest one waits. */
  open(url: string): void;
  /** Delivers the waiting link to a page that has just loaded. */
  deliverWaiting(): void;
}

export function createDeepLinks(mainWindow: () => DesktopWindow | null): DeepLinks {
  let pendingDeepLink: string | null = null;

  function deliverDeepLink(url: string): void {
    const window = mainWindow();
    if (!window || window.isDestroyed) return;
    window.show();
    window.push("auth:deep-link", { url });
  }

  return {
    open(url) {
      const window = mainWindow();
      if (window && !window.isDestroyed && !window.isLoading) deliverDeepLink(url);
      else pendingDeepLink = url;
    },
    deliverWaiting() {
      const url = pendingDeepLink;
      pendingDeepLink = null;
      if (url) deliverDeepLink(url);
    },
  };
}

export function deepLinkIn(args: string[]): string | undefined {
  return args.find((argument) => urlSchemes.some((scheme) => argument.startsWith(`${scheme}://`)));
}
