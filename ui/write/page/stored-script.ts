import type { ScreenplayLine } from "../../../bridge/contracts/write.ts";
import { scriptBlocks } from "../../../common/screenplay/blocks.ts";
import type { ScreenplayDocument } from "../../../common/screenplay/document.ts";
import { elementsToDocument } from "../../../common/screenplay/elements.ts";
import { speakersInOrder } from "../../../common/screenplay/names.ts";
import { hasScriptText, isUnreadable } from "../../../common/screenplay/stored-screenplay.ts";
import {
  addScriptCharacters,
  asRevisionOfFilm,
  spellingInFilm,
  takeInLocations,
  takeInScenes,
} from "../../film/breakdown.ts";
import { useScreenplayStore } from "../../stores/screenplay.ts";

/** Adds lines to the film's script while no page shows it. */
export function addToStoredScript(lines: ScreenplayLine[], at: number | null): void {
  const { screenplayJSON, setScreenplay } = useScreenplayStore.getState();
  if (isUnreadable(screenplayJSON)) return;
  const screenplay = asRevisionOfFilm(withLines(screenplayJSON, lines, at));
  setScreenplay(null, screenplay);
  const script = scriptBlocks(screenplay);
  addScriptCharacters(speakersInOrder(script));
  takeInScenes(script);
  takeInLocations();
}

/** The script with the lines after the place, or at its end when there is none. */
function withLines(
  script: ScreenplayDocument | null,
  lines: ScreenplayLine[],
  at: number | null,
): ScreenplayDocument {
  const spelled = spellingInFilm();
  const added = elementsToDocument(
    lines.map((line) => (line.type === "character" ? { ...line, text: spelled(line.text) } : line)),
  );
  if (!script || (at === null && !hasScriptText(script))) return added;
  const next = at === null ? -1 : scriptBlocks(script).findIndex((block) => block.pos >= at);
  const { content } = script;
  return { ...script, content: content.toSpliced(next < 0 ? content.length : next, 0, ...added.content) };
}
