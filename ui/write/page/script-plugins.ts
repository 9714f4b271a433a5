import { baseKeymap } from "prosemirror-commands";
import { history } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import type { Plugin } from "prosemirror-state";
import { askedLinePlugin } from "./asked-line.ts";
import { autocompletePlugin } from "./autocomplete.ts";
import { characterCollectorPlugin, shotCollectorPlugin } from "./collectors.ts";
import {
  aiGeneratedDecorationsPlugin,
  chainedSceneDecorationsPlugin,
  sceneNumberDecorationsPlugin,
} from "./decorations.ts";
import { elementUsagePlugin } from "./element-usage.ts";
import { finishedLinesPlugin } from "./finished-line.ts";
import { firstLettersPlugin } from "./first-letters.ts";
import { buildScreenplayKeymap } from "./keymap.ts";
import { leftHeadingsPlugin } from "./left-headings.ts";
import { renderSceneButtonsPlugin, takeButtonsPlugin } from "./scene-buttons.ts";
import { askedLineRule, autoCharacterPlugin, autoSceneHeadingPlugin } from "./typing-rules.ts";

/** What the page asks of the film around it, and what it tells it. */
export interface ScriptSurroundings {
  characterNames: () => string[];
  locationNames: () => string[];
  shotNames: () => string[];
  onCharacters: (names: string[]) => void;
  onShots: (names: string[]) => void;
  /** Where the lines begin that were written by AI, and the headings of scenes queued to render. */
  aiLines: () => ReadonlySet<number>;
  chainedHeadings: () => ReadonlySet<number>;
}

/** Whoever stands first sees a key or a letter first. */
export function scriptPlugins(film: ScriptSurroundings): Plugin[] {
  return [
    history(),
    askedLinePlugin(),
    autocompletePlugin(film.characterNames, film.locationNames, film.shotNames),
    buildScreenplayKeymap(),
    keymap(baseKeymap),
    autoSceneHeadingPlugin(),
    autoCharacterPlugin(),
    askedLineRule(),
    sceneNumberDecorationsPlugin(),
    characterCollectorPlugin(film.onCharacters),
    shotCollectorPlugin(film.onShots),
    chainedSceneDecorationsPlugin(film.chainedHeadings),
    aiGeneratedDecorationsPlugin(film.aiLines),
    elementUsagePlugin(),
    finishedLinesPlugin(),
    leftHeadingsPlugin(),
    firstLettersPlugin(),
    takeButtonsPlugin(),
    renderSceneButtonsPlugin(),
  ];
}
