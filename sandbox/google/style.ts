/*
 * Turns a quoted wish for a look into one paragraph of technique. The wish only chooses: it is
 * tested against a table in order, and where nothing fits, dice made from the wish pick one of the
 * plain looks. The chosen phrases for line, colour and light fill the gaps of a paragraph whose
 * other sentences stay the same. A long quote about reference pictures is added at the end, word
 * for word.
 */
import { diceOf } from "../media/dice.ts";
import type { Question } from "./question.ts";

/**
 * The three phrases land in the middle of sentences in styleBible, so they begin in lower case and
 * carry no final stop. The patterns have no g flag, so test keeps no position from one call to the
 * next.
 */
interface Technique {
  words: RegExp;
  line: string;
  colour: string;
  light: string;
}

/**
 * Order decides, because the first entry that fits wins. "Stop-motion animation" gets the
 * miniature look because that entry stands above the one with animat, and "neon noir" gets the
 * science-fiction look, not the black-and-white one. Words also match inside longer ones: animat
 * covers both animated and animation.
 */
const techniques: Technique[] = [
  {
    words: /anime|manga/i,
    line: "clean tapered ink outlines over flat cel colour with two-step shadows",
    colour: "saturated sky blues and warm skin tones against muted painted backgrounds",
    light: "bright rim light, soft bloom around highlights and drifting dust",
  },
  {
    words: /water ?colou?r|hand-drawn|storybook|sketch/i,
    line: "visible pencil construction under loose transparent washes on textured paper",
    colour: "diluted ochres, moss greens and rose, with unpainted paper as the brightest tone",
    light: "gentle overcast light suggested by wash density rather than by hard edges",
  },
  {
    words: /stop-?motion|clay|puppet/i,
    line: "tactile miniature sets, fingerprints in clay and slightly uneven movement on twos",
    colour: "earthy reds, mustard and bottle green with felt and wood textures",
    light: "small practical lamps and shallow focus that reveal the scale of the models",
  },
  {
    words: /animat|cartoon|3d|cgi|pixel|comic/i,
    line: "bold simplified shapes, clear silhouettes and exaggerated but consistent proportions",
    colour: "a limited palette of teal, coral and cream with darker values reserved for story accents",
    light: "graphic two-tone lighting with a warm key and a cool fill",
  },
  {
    words: /spectacle|action film|blockbuster/i,
    line: "kinetic framing with whip-pans and sudden jumps of scale",
    colour: "saturated primaries that change from place to place, with hard accents of light",
    light: "strong sun and practical flashes, with sparks and dust in front of the lens",
  },
  {
    words: /sci-?fi|science fiction|neon|cyber|future/i,
    line: "precise geometry, reflective surfaces and slow controlled camera moves",
    colour: "cyan and magenta accents over graphite, with clean white interiors",
    light: "practical strips and screens as sources, soft haze that shows the beams",
  },
  {
    words: /horror|dread|gothic/i,
    line: "slow static frames with heavy negative space and soft, smeared edges",
    colour: "drained skin, sickly green midtones and ink-black corners",
    light: "underexposed practicals, light that never quite reaches the walls",
  },
  {
    words: /western|desert|dust/i,
    line: "wide horizons, long lenses through heat haze and weathered textures",
    colour: "bleached straw, burnt sienna and pale turquoise skies",
    light: "low raking sun with deep hat-brim shadows",
  },
  {
    words: /documentary|handheld/i,
    line: "restless handheld framing, natural focus errors and unpolished textures",
    colour: "true-to-life colour with slightly lifted blacks",
    light: "available light only, windows and street lamps as they are",
  },
  {
    words: /noir|black-and-white|crime|detective/i,
    line: "high-contrast photography with crisp silhouettes and long cast shadows",
    colour: "near-monochrome charcoal, wet-asphalt blue and a single amber accent",
    light: "hard single-source key from above or through blinds, with faces half lost in darkness",
  },
];

/**
 * These have no words to test, since they serve the wishes that fit no technique, an empty wish
 * among them.
 */
const plain: Omit<Technique, "words">[] = [
  {
    line: "photographic realism with shallow depth of field and fine organic grain",
    colour: "warm skin against slate blue and olive, with restrained saturation",
    light: "soft window key from one side, gentle falloff and lamps glowing in the background",
  },
  {
    line: "composed wide frames, slow dolly moves and gentle lens breathing",
    colour: "honey highlights, brown shadows and a muted green undertone",
    light: "late-afternoon key through haze with a faint cool fill",
  },
];

/** The style comes quoted, and so does what was seen in the film-maker's pictures. */
export function expandStyle({ text }: Question): string {
  // The search covers the standing instruction as well as the last turn, and the instruction comes
  // first, so a quoted passage there would be taken as the wish. Without any quote the wish is
  // empty.
  const [wish = "", ...others] = [...text.matchAll(/"([^"]+)"/g)].map((match) => match[1]!);
  // Only a quote of more than 80 characters counts as a description of pictures, so a short quoted
  // title is passed over; of several long ones the last wins. The wish is already set apart and
  // does not count here, however long it is.
  return styleBible(wish, others.findLast((quote) => quote.length > 80) ?? "");
}

/** A look as technique that a cinematographer could follow. It names nobody and no work, whatever the wish names. */
function styleBible(wish: string, references: string): string {
  const { line, colour, light } =
    techniques.find(({ words }) => words.test(wish)) ?? diceOf(wish).pick(plain);
  // Brings its own leading space, so that without references the paragraph does not end in a stray
  // blank.
  const seen = references ? ` The reference frames have the last word: ${references}` : "";
  return `The image is built on ${line}. The palette holds to ${colour}; the same few hues return in sets, costumes and titles. Lighting follows one rule: ${light}. Faces keep real proportions and readable features, hair and cloth are drawn as shapes before details, and backgrounds carry less detail than the people in front of them. Textures stay tactile, with fine grain in the midtones and no digital sheen. The camera moves only when a character decides something, and cuts rest on a steady 24-frame cadence.${seen}`;
}
