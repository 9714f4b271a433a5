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

/** Scene number and take button in the left margin. */
export function takeButtonsPlugin(): Plugin {
  return headingDecorations((headings) =>
    headings.map(({ text, pos }, index) =>
      Decoration.widget(
        pos,
        (view, getPos) => {
          const gutter = document.createElement("div");
          gutter.className = "action-button-gutter";
          const shoot = () => {
            const scene = sceneAt(view, getPos());
            const sceneText = sceneTextAfterHeading(pageBlocks(view.state.doc), scene?.pos ?? -1);
            if (scene) window.startTakeFlow?.(scene.sceneNumber, text, sceneText);
          };
          gutter.append(TakeGutterButton(index + 1, text, shoot));
          return gutter;
        },
        { key: `take ${index + 1} ${text}`, ignoreSelection: true, stopEvent: () => true },
      ),
    ),
  );
}

/** A heading that was just typed gets its number with the press. */
function sceneAt(view: EditorView, pos = -1): ScriptBlock | undefined {
  if (!usePageStatus.getState().isTypingOut) syncAll();
  return pageBlocks(view.state.doc).findLast((block) => block.type === "scene_heading" && block.pos <= pos);
}

function TakeGutterButton(shownNumber: number, heading: string, onClick: () => void): HTMLElement {
  const number = document.createElement("span");
  number.className = "scene-number";
  number.textContent = String(shownNumber);
  const label = `Generate take for ${shownHeading(heading)}`;
  const button = sceneButton("take-button", `${label} — a rehearsal, free and without a picture`, onClick);
  button.ariaLabel = label;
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
        const scene = sceneAt(view, getPos());
        console.log(`[render-scene-btn] clicked — scene ${scene?.sceneNumber}`);
        if (scene) window.startRenderScene?.(scene.sceneNumber, text);
      }),
    );
    return anchor;
  };
  return Decoration.widget(pos + 1 + text.length, draw, {
    // Behind the grey text that completes the heading.
    side: 2,
    key: `render ${text}`,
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
