import type { CameraMove } from "./film.ts";
import { firstNamed } from "./first-named.ts";
import type { Framing } from "./stage.ts";

/** Where a prompt puts the camera. */
export interface Camera {
  framing: Framing;
  /** It looks past the shoulder of the other one. */
  overShoulder: boolean;
  /** Degrees by which it leans. */
  tilt: number;
  move?: CameraMove;
}

/** The sentence that begins with a set-up decides. A look that is described before it may speak of wide frames, too, and
 *  what a prompt forbids, it says later. */
export function cameraOf(text: string): Camera {
  const sentences = text.split(/(?<=[.!?:\]])\s+|\n+/);
  const own = sentences.find((sentence) => setUps.some(({ words }) => begins(sentence, words)));
  const said = own ?? text;
  const found = firstNamed(said, setUps)?.kind.framing;
  const overShoulder = /over[- ]the[- ]shoulder|\bOTS\b/i.test(said);
  const moves = own ?? sentences.filter((sentence) => /\bcamera\b/i.test(sentence)).join(" ");
  return {
    framing: found ?? "waist",
    overShoulder,
    tilt: /dutch|canted|tilted (frame|camera)/i.test(text) ? -8 : 0,
    move: firstNamed(moves, cameraMoves)?.kind.move,
  };
}

/** A few words may go before it: "A tight close-up", "Slow, static wide shot". */
function begins(sentence: string, words: RegExp): boolean {
  const at = sentence.search(words);
  return at >= 0 && sentence.slice(0, at).split(/\s+/).length <= 4;
}

const setUps: { words: RegExp; framing: Framing }[] = [
  { words: /extreme close[- ]?up|\bECU\b/i, framing: "eyes" },
  { words: /medium close[- ]?up|\bMCU\b|over[- ]the[- ]shoulder|\bOTS\b|chest[- ]up/i, framing: "chest" },
  {
    words:
      /(?<!extreme |medium )close[- ]?up|(?<!extreme |medium )\bclose shot|headshot|head[- ]and[- ]shoulders|portrait|\bface only/i,
    framing: "face",
  },
  {
    words: /medium[- ]wide|\bfull[- ]?(shot|body|figure)|head to toe|whole figure|knees up/i,
    framing: "full",
  },
  { words: /medium|waist|two-shot|reaction shot/i, framing: "waist" },
  { words: /\bwide\b|establishing|long shot|aerial|tracking shot|tiny figures/i, framing: "wide" },
  { words: /\bclose\b/i, framing: "face" },
];

const cameraMoves: { words: RegExp; move: CameraMove }[] = [
  {
    words:
      /push(es|ing)?[- ]in|(dolly|dollies|zooms?|track(s|ing)?|creeps?) (slowly )?(in|forward|closer|towards?)\b|dynamic/i,
    move: "in",
  },
  { words: /pull(s|ing)?[- ](back|out|away)|(dolly|zooms?) (slowly )?(out|back)\b|crane up/i, move: "out" },
  { words: /\bpans? (slowly )?left|(tracks?|drifts?|slides?) (to the )?left/i, move: "left" },
  { words: /\bpans?\b|panning|tracking shot|drifts?|slides? (to the )?right|sideways/i, move: "right" },
];
