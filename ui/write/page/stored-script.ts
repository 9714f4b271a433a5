import type { ScreenplayLine } from "../../../bridge/contracts/write.ts";
import { scriptBlocks } from "../../../common/screenplay/blocks.ts";
import type { ScreenplayDocument } from "../../../common/screenplay/document.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { speakersInOrder } from "../../../common/screenplay/names.ts";
import { hasScriptText, isUnreadable } from "../../../common/screenplay/stored-screenplay.ts";
import {
  addScriptCharacters,
  asRevisionOfFilm,
  takeInLocations,
  takeInScenes,
  withCuesAsInFilm,
} from "../../film/breakdown.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";

/** Adds lines to the film's script while no page shows it. */
export function addToStoredScript(lines: ScreenplayLine[], at: number | null): void {
  const { screenplayJSON, setScreenplay } = useScreenplayStore.getState();
  if (isUnreadable(screenplayJSON)) return;
  const revised = asRevisionOfFilm(withLines(screenplayJSON, lines, at));
  addScriptCharacters(speakersInOrder(scriptBlocks(revised)));
  const screenplay = withCuesAsInFilm(revised, useProductionStore.getState().characters);
  setScreenplay(null, screenplay);
  takeInScenes(scriptBlocks(screenplay));
  takeInLocations();
}

/** The script with the lines after the place, or at its end when there is none. */
function withLines(
  script: ScreenplayDocument | null,
  lines: ScreenplayLine[],
  at: number | null,
): ScreenplayDocument {
  const added = elementsToDocument(lines);
  if (!script || (at === null && !hasScriptText(script))) return added;
  const next = at === null ? -1 : scriptBlocks(script).findIndex((block) => block.pos >= at);
  const { content } = script;
  return { ...script, content: content.toSpliced(next < 0 ? content.length : next, 0, ...added.content) };
}
