import { isInCapitals } from "../line-kinds.ts";
import { isMidSentence } from "./printed-page.ts";

/** Chats, and many scripts from Asia, write a speech beside the name of who says it: "**NORA:** (low) Hello.", "小明：你好。",
 *  "花子「はい」", and between tabs "마리    안녕". */

/** The same with each speech below its name, where more of them stand so than below `cues`. Else null. */
export function withSpeechesBelow(text: string, cues: readonly string[]): string | null {
  const rows = text.split("\n");
  const found = rows.map(speechIn);
  const names = found.flatMap((speech) => speech?.name ?? []);
  // "The camera: a slow pan" stands there once, and Nora speaks again.
  const doesAgain = new Set(names).size < names.length;
  const speeches = found.map((speech) => (speech?.isCertain || doesAgain ? speech : null));
  if (speeches.filter(Boolean).length <= cues.filter((cue) => !speechIn(cue)).length) return null;
  const below = speeches.map((speech, index) => {
    if (!speech) return rows[index]!;
    const goesOn = isMidSentence(speech.words, rows[index + 1]?.trim() ?? "");
    return ["", speech.name, ...speech.notes, speech.words, ...(goesOn ? [] : [""])].join("\n");
  });
  return below.join("\n");
}

interface Speech {
  /** In capitals, with what stands in brackets behind it. */
  name: string;
  notes: string[];
  words: string;
  isCertain: boolean;
}

function speechIn(row: string): Speech | null {
  const [, called = "", sign = "", said = ""] = besideName.exec(row.trim()) ?? [];
  const cue = called.replaceAll(/[*_]/g, "").trim();
  const name = cue.split(/ ?[(（]/, 1)[0]!;
  const isName = /\p{L}/u.test(name) && (isInCapitals(name) || inSmallLetters.test(name));
  if (!isName || labels.test(name)) return null;
  const [, note, words = ""] = withNote.exec(said.replace(/^[*_]+ /, "").trim())!;
  return {
    name: cue.toUpperCase(),
    notes: note ? [note] : [],
    words: words.replace(/」$/, ""),
    isCertain: isInCapitals(name) && sign.trim() !== "",
  };
}

const besideName = /^([^:：「」|]{1,60}?)(\s?[:：]| {3,}|「)(.*\S.*)$/;
const inSmallLetters = /^\p{Lu}[\p{L}.'’-]*(?: \p{Lu}[\p{L}.'’-]*){0,2}$/u;
/** "*(low)* Hello." */
const withNote = /^(?:[*_]*([(（][^()（）]*[)）])[*_]*)?\s*(.*)$/;

/** What stands beside these is shown or heard, and said by nobody. */
const labels =
  /^(?:(?:ACT|SCENE|INT|EXT|FADE|CUT|DISSOLVE|SUPER|TITLE|INSERT|CHYRON|CAPTION|SUBTITLE|TEXT|NOTE|MONTAGE|INTERCUT|SHOT|CAMERA|VISUAL|AUDIO|SOUND|SFX|MUSIC|ACTION|SETTING|LOCATION|TIME|CHARACTERS|CAST|AUTHOR|WRITTEN|GENRE|LOGLINE)\b|时间|地点|人物|字幕|场景|音乐|音效)/i;
