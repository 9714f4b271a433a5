import { type Plugin, PluginKey } from "prosemirror-state";
import { Decoration, type DecorationSet, type EditorView } from "prosemirror-view";
import type { ScriptBlock } from "../../../common/screenplay/blocks.ts";
import type { SceneHeading } from "../../../common/screenplay/headings.ts";
import { shownHeading } from "../../../common/screenplay/headings.ts";
import { sceneTextAfterHeading } from "../../../common/screenplay/script-text.ts";
import { headingDecorations } from "./decorations.ts";
import { syncAll } from "./film-sync.ts";
import { usePageStatus } from "./page-status.ts";
import { pageBlocks } from "./schema.ts";

/** The buttons beside each scene heading. They belong to the page's view, never to the script. */

declare global {
  interface Window {
    /** Shoots a scene from where it is written. Present while something can do it. */
    startTakeFlow?: (sceneNumber: number, heading: string, sceneText: string) => void;
    startRenderScene?: (sceneNumber: number, heading: string) => void;
  }
}

/** Scene number and take button in the left margin. They know nothing of the heading's words: drawn anew for each letter
 *  of it, they would have the browser lay out the whole page. */
export function takeButtonsPlugin(): Plugin {
  return headingDecorations((headings) =>
    headings.map(({ pos }, index) =>
      Decoration.widget(
        pos,
        (view, getPos) => {
          const gutter = document.createElement("div");
          gutter.className = "action-button-gutter";
          gutter.append(TakeGutterButton(view, getPos, index + 1));
          return gutter;
        },
        { key: `take ${index + 1}`, ignoreSelection: true, stopEvent: () => true },
      ),
    ),
  );
}

/** A heading that was just typed gets its number with the press. */
function sceneToShoot(view: EditorView, pos?: number): ScriptBlock | undefined {
  if (!usePageStatus.getState().isTypingOut) syncAll();
  return sceneAt(view, pos);
}

function sceneAt(view: EditorView, pos = -1): ScriptBlock | undefined {
  return pageBlocks(view.state.doc).findLast((block) => block.type === "scene_heading" && block.pos <= pos);
}

function TakeGutterButton(
  view: EditorView,
  getPos: () => number | undefined,
  shownNumber: number,
): HTMLElement {
  const number = document.createElement("span");
  number.className = "scene-number";
  number.textContent = String(shownNumber);
  const tipFor = (scene: string) => `Generate take for ${scene} — a rehearsal, free and without a picture`;
  const button = sceneButton("take-button", tipFor(`scene ${shownNumber}`), () => {
    const scene = sceneToShoot(view, getPos());
    if (!scene) return;
    const sceneText = sceneTextAfterHeading(pageBlocks(view.state.doc), scene.pos);
    window.startTakeFlow?.(scene.sceneNumber, scene.text, sceneText);
  });
  button.ariaLabel = `Generate take for scene ${shownNumber}`;
  button.addEventListener("pointerenter", () => {
    button.dataset.tip = tipFor(shownHeading(sceneAt(view, getPos())?.text));
  });
  button.innerHTML = `<svg viewBox="0 0 16 16" width="10" height="10" aria-hidden="true"><path d="M4.5 2.5v11L13 8z" fill="currentColor"/></svg>`;
  const pair = document.createElement("div");
  pair.className = "take-gutter";
  pair.append(number, button);
  return pair;
}

/** The "Render Scene" pill at the end of each heading. */
export function renderSceneButtonsPlugin(): Plugin<DecorationSet> {
  return headingDecorations((headings) => {
    console.log(`[render-scene-btn] built ${headings.length} button(s)`);
    return headings.map(renderPill);
  }, new PluginKey("renderSceneButtons"));
}

function renderPill({ text, pos }: SceneHeading): Decoration {
  const draw = (view: EditorView, getPos: () => number | undefined) => {
    const anchor = document.createElement("span");
    anchor.className = "render-scene-button-anchor";
    anchor.append(
      RenderSceneButton(() => {
        const scene = sceneToShoot(view, getPos());
        console.log(`[render-scene-btn] clicked — scene ${scene?.sceneNumber}`);
        if (scene) window.startRenderScene?.(scene.sceneNumber, scene.text);
      }),
    );
    return anchor;
  };
  return Decoration.widget(pos + 1 + text.length, draw, {
    // Behind the grey text that completes the heading.
    side: 2,
    key: "render",
    ignoreSelection: true,
    stopEvent: () => true,
  });
}

function RenderSceneButton(onClick: () => void): HTMLElement {
  const button = sceneButton(
    "render-scene-button",
    "Render this scene (same as ACTION in the Director's Monitor)",
    onClick,
  );
  button.innerHTML = `<svg viewBox="0 0 16 16" width="11" height="11" fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" aria-hidden="true"><path d="M2 5.5h12v8H2zM2 5.5l1-3 11 0-1 3"/></svg>Render Scene`;
  return button;
}

/** A button that leaves focus and selection where they are. */
function sceneButton(className: string, tip: string, onClick: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.tabIndex = -1;
  button.className = className;
  button.dataset.tip = tip;
  button.addEventListener("mousedown", (event) => event.preventDefault());
  button.addEventListener("click", onClick);
  return button;
}
