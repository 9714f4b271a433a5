import { Realm } from "puppeteer-core";

/** Waits for an element, or for its end. Left alone the driver searches the whole page in each of its frames, and has
 *  them drawn for that alone. Here it searches again once something has changed. */
const { waitForFunction } = Realm.prototype;
Realm.prototype.waitForFunction = function (isThere, options = {}, ...given) {
  const isSearch = "root" in options && typeof isThere === "function";
  if (!isSearch) return waitForFunction.call(this, isThere as string, options, ...given) as never;
  const search = `(last, ...given) => (${whenChanged})(last) && (${isThere})(...given)`;
  const run = { toString: () => search };
  return waitForFunction.call(this, run as never, { ...options, polling: 25 }, {}, ...given) as never;
};

/** Runs in the page, often. What styles alone show or hide is found a little later. */
function whenChanged(last: { change?: number; at?: number }): boolean {
  const page = globalThis as { changes?: number };
  if (page.changes === undefined) {
    page.changes = 0;
    const all = { attributes: true, characterData: true, childList: true, subtree: true };
    new MutationObserver(() => page.changes!++).observe(document, all);
  }
  const now = performance.now();
  if (last.change === page.changes && now - last.at! < 250) return false;
  last.change = page.changes;
  last.at = now;
  return true;
}
