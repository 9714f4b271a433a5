import type { EditorState } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { ScreenplayDocument } from "../../../common/screenplay/document.ts";
import { hasScriptText, isUnreadable } from "../../../common/screenplay/stored-screenplay.ts";
import { addScriptCharacters, addScriptShots } from "../../film/breakdown.ts";
import { pressAction } from "../../film/press-action.ts";
import { endStep } from "../../film/save-film.ts";
import { useAdChatStore } from "../../stores/ad-chat.ts";
import { offerOnAppBridge } from "../../stores/app-bridge.ts";
import { projectToken } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";
import { triggerKestrane } from "../kestrane/review.ts";
import { aiLines } from "./ai-marks.ts";
import { askAboutLine } from "./asked-line.ts";
import { setEditorZoomHandlers, setEmptyBlockHandler } from "./element-commands.ts";
import {
  finishSentence,
  followCursorOut,
  forgetWaitingSync,
  rememberLostHeadings,
  syncAll,
  syncSoon,
} from "./film-sync.ts";
import { followFreeLetters, takeFreeKeys } from "./free-keys.ts";
import { movePlaces } from "./held-places.ts";
import { lastPlace } from "./last-place.ts";
import { appendScriptLive, stopLiveWriting, writeScriptLive } from "./live-writing.ts";
import {
  beginPageStatus,
  countScript,
  endPageStatus,
  followCursor,
  usePageStatus,
  zoomBy,
} from "./page-status.ts";
import { followNames } from "./rename-cues.ts";
import { pageHeadings, screenplayDocFromJson } from "./schema.ts";
import {
  clearEditor,
  clearScript,
  getScreenplayJSON,
  hasPageText,
  loadScreenplay,
  showStoredMarks,
  summarizeScreenplay,
  wordsOf,
} from "./script-on-page.ts";
import { beginScript, openScriptPage, scrollToTop, showCursor } from "./script-page.ts";
import type { ScriptSurroundings } from "./script-plugins.ts";
import { finishTyping } from "./type-out.ts";

/** Opens the page of the open film's script, and joins it to the rest of the studio until the answer is called. The
 *  page stays where it is then, out of sight: a feature takes a while to draw. */
export function openLivePage(place: HTMLElement): () => void {
  const stored = useScreenplayStore.getState().screenplayJSON;
  console.log(
    `[boot-diag] 1. ScriptEditor MOUNT — editor seeds from store: ${summarizeScreenplay(stored)} | appMode=${useProjectStore.getState().appMode}`,
  );
  const view = pageIn(place, scriptAsLeft() ?? beginStoredScript());
  beginPageStatus(view);
  countScript(view.state);
  if (isUnreadable(stored)) usePageStatus.setState({ plainText: wordsOf(stored) });
  else useScreenplayStore.getState().setScreenplay(view.state.doc, stored ?? view.state.doc.toJSON());
  void showStoredMarks();

  if (filmOnPage !== projectToken()) scrollToTop(view);
  showCursor(view);
  // Once more when the page is really there, for everything that measures it.
  const frame = requestAnimationFrame(() => view.dispatch(view.state.tr));
  const focus = setTimeout(() => takeFreeKeys(view), 100);

  setEmptyBlockHandler(() => askAboutLine(view));
  setEditorZoomHandlers(
    () => zoomBy(10),
    () => zoomBy(-10),
  );
  window.startRenderScene = startRenderScene;
  // The record is made before the click that takes the focus does its work.
  const turnAway = () => {
    finishSentence();
    endStep();
  };
  view.dom.addEventListener("blur", turnAway);
  const stops = [
    () => view.dom.removeEventListener("blur", turnAway),
    followFreeLetters(view),
    useScreenplayStore.subscribe(({ screenplayJSON, chainedSceneNumbers }, before) => {
      if (screenplayJSON !== before.screenplayJSON) pullFromStore(screenplayJSON);
      if (chainedSceneNumbers !== before.chainedSceneNumbers) {
        view.dispatch(view.state.tr.setMeta("updateChainHighlight", true));
      }
    }),
    offerOnAppBridge({
      getScreenplayJSON,
      takeInScript: syncAll,
      clearEditor,
      loadScreenplay,
      clearScript,
      writeScriptLive,
      appendScriptLive,
      finishTyping,
      triggerKestrane,
      lineUnderCursor: () => view.state.selection.$head.before(1),
      onProjectChanged: useAdChatStore.getState().resetForProject,
    }),
  ];

  return () => {
    finishTyping();
    syncAll();
    for (const stop of stops) stop();
    cancelAnimationFrame(frame);
    clearTimeout(focus);
    forgetWaitingSync();
    stopLiveWriting();
    setEmptyBlockHandler(null);
    delete window.startRenderScene;
    endPageStatus();
    filmOnPage = projectToken();
    // Nobody comes to a page out of sight by key.
    view.dom.tabIndex = -1;
  };
}

let page: EditorView | undefined;
let filmOnPage: string | null = null;

/** A look into another room costs the writer neither the place nor the steps to undo. */
function scriptAsLeft(): EditorState | null {
  const { screenplayDoc } = useScreenplayStore.getState();
  return page && filmOnPage === projectToken() && screenplayDoc?.eq(page.state.doc) ? page.state : null;
}

function pageIn(place: HTMLElement, state: EditorState): EditorView {
  if (page && place.contains(page.dom)) {
    page.dom.removeAttribute("tabindex");
    page.updateState(state);
    return page;
  }
  page?.destroy();
  page = openScriptPage(place, {
    state,
    isEditable: () => usePageStatus.getState().plainText === null,
    dispatch(transaction) {
      const { doc } = this.state;
      followNames(transaction);
      const { state, transactions } = this.state.applyTransaction(transaction);
      for (const { mapping } of transactions) movePlaces(mapping);
      this.updateState(state);
      followCursor(this.state);
      if (!transaction.docChanged) {
        followCursorOut(this.state);
        return;
      }
      rememberLostHeadings(doc, this.state.doc);
      syncSoon();
    },
  });
  return page;
}

function beginStoredScript(): EditorState {
  const doc = screenplayDocFromJson(useScreenplayStore.getState().screenplayJSON);
  return beginScript(doc, lastPlace(doc), surroundings);
}

const surroundings: ScriptSurroundings = {
  characterNames: () => useProductionStore.getState().characters.map((character) => character.name),
  locationNames: () => useProductionStore.getState().locations.map((location) => location.name),
  shotNames: () => useProductionStore.getState().shots.map((shot) => shot.name),
  onCharacters: addScriptCharacters,
  onShots: addScriptShots,
  aiLines,
  chainedHeadings,
};

/** The film's script was changed by somebody else. Only an empty page takes it over. */
function pullFromStore(json: ScreenplayDocument | null): void {
  const { view } = usePageStatus.getState();
  // What the page itself published.
  if (!view || useScreenplayStore.getState().screenplayDoc === view.state.doc) return;
  if (hasPageText()) {
    const length = view.state.doc.textContent.length;
    console.log(
      `[boot-diag] 4. pull-rehydration BLOCKED (editor non-empty, len=${length}) — store changed to: ${summarizeScreenplay(json)}`,
    );
  } else if (hasScriptText(json)) {
    console.log(
      `[boot-diag] 4. pull-rehydration FIRING (editor was empty) — pulling: ${summarizeScreenplay(json)}`,
    );
    void loadScreenplay(json);
  }
}

/** Hands a scene to the Direct tab, as its own ACTION button would begin it. */
function startRenderScene(sceneNumber: number): void {
  if (usePageStatus.getState().isTypingOut) {
    usePageStatus.setState({
      notice: "Still writing this scene — it’ll be ready to render in a moment.",
    });
    return;
  }
  syncAll();
  pressAction(sceneNumber);
}

function chainedHeadings(): ReadonlySet<number> {
  const { view } = usePageStatus.getState();
  const { chainedSceneNumbers } = useScreenplayStore.getState();
  if (!view || chainedSceneNumbers.length === 0) return new Set();
  const headings = pageHeadings(view.state.doc);
  return new Set(
    headings.filter(({ number }) => chainedSceneNumbers.includes(number)).map((heading) => heading.pos),
  );
}
