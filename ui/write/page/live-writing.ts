import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { parseFountain } from "../../../common/screenplay/import/fountain.ts";
import { syncAll } from "./film-sync.ts";
import { type HeldPlace, holdPlace, letGo } from "./held-places.ts";
import { usePageStatus } from "./page-status.ts";
import { screenplayDocFromJson } from "./schema.ts";

/** A script that arrives piece by piece is shown while it grows, at most every 200 ms. */

/** Shows the text so far as the whole script. */
export const writeScriptLive = liveWriter("whole script");

/** Shows the text given at the end of the script. */
export const appendScriptLive = liveWriter("at the end");

export function stopLiveWriting(): void {
  writeScriptLive.stop();
  appendScriptLive.stop();
}

function liveWriter(place: "whole script" | "at the end") {
  let latest = "";
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Where the text begins that is still growing. */
  let start: HeldPlace | null = null;

  function show(): void {
    stop();
    const view = writablePage();
    if (!view || latest.trim() === "") return;
    const { content } = screenplayDocFromJson(elementsToDocument(parseFountain(latest)));
    const end = view.state.doc.content.size;
    start ??= holdPlace(place === "whole script" ? 0 : end);
    const { pos } = start;
    view.dispatch(view.state.tr.replaceWith(Math.min(pos, end), end, content));
    start.pos = pos;
  }
  function stop(): void {
    clearTimeout(timer);
    timer = undefined;
  }
  function end(): void {
    stop();
    if (start) letGo(start);
    start = null;
  }

  return Object.assign(
    (text: string, isFinal: boolean) => {
      usePageStatus.setState({ isLiveWriting: !isFinal });
      latest = text;
      if (!isFinal) {
        timer ??= setTimeout(show, 200);
        return;
      }
      show();
      end();
      syncAll();
    },
    { stop: end },
  );
}

/** A stored script that can't be shown as one is never written over. */
function writablePage() {
  const { view, plainText } = usePageStatus.getState();
  return plainText === null ? view : null;
}
