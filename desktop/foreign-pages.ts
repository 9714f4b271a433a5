import type { Browser, CDPSession, Target } from "puppeteer-core";
import { pageOrigin } from "./page-server.ts";

/** A page of the web. The browser's own ones have other schemes. */
export function isForeign(url: string): boolean {
  return /^https?:/.test(url) && url !== pageOrigin && !url.startsWith(`${pageOrigin}/`);
}

/** The studio's window shows the studio, and no other page is opened beside it. */
export function keepForeignPagesOut(browser: Browser, studio: Target, session: CDPSession): void {
  const closeIfForeign = async (other: Target) => {
    if (other.type() !== "page" || !isForeign(other.url())) return;
    if (other === studio) await session.send("Page.navigate", { url: `${pageOrigin}/` });
    else await (await other.page())?.close();
  };
  for (const event of ["targetcreated", "targetchanged"] as const) {
    browser.on(event, (target: Target) => void closeIfForeign(target).catch(() => {}));
  }
}
