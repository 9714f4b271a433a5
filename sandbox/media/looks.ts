import { diceOf } from "./dice.ts";

/** What a drawn person looks like. Kept with each picture, so that the next one shows the same person. */
export interface Look {
  skin: string;
  hair: string;
  hairStyle: "short" | "long" | "bun" | "curly" | "bald" | "bob";
  clothes: string;
  garment: "coat" | "shirt" | "sweater" | "dress";
  female: boolean;
  beard: boolean;
  old: boolean;
  eyes: string;
  glasses: boolean;
}

export const skins = ["#f3cdb0", "#e6b391", "#d19a72", "#b57a52", "#8d5a3b", "#5f3b28"];
export const hairs = ["#1d1a1c", "#3a2419", "#6b4226", "#a8703a", "#d9b36c", "#a63f22", "#b9b6b3"];

/** Reads what a description says of a person and leaves the rest to the dice. */
export function lookFrom(words: string, seed: string | number): Look {
  const dice = diceOf(seed);
  const says = (pattern: RegExp) => pattern.test(words);
  const age = Number(words.match(/\b([1-9]\d)(?:\s*-?\s*years?| ?yo|s\b)/i)?.[1] ?? 0);
  const old = age >= 58 || says(/\b(old|elderly|aged|grandmother|grandfather|grey-haired|gray-haired)\b/i);
  const female = says(/\b(woman|female|girl|she|her|mother|daughter|sister|actress|queen|wife|lady)\b/i)
    ? true
    : says(/\b(man|male|boy|he|his|father|son|brother|king|husband)\b/i)
      ? false
      : dice.chance(0.5);
  const hair = named(words, hairWords) ?? (old ? hairs[6]! : hairs[dice.whole(0, 5)]!);
  const hairStyle = says(/\bbald|shaved head/i)
    ? "bald"
    : says(/curl|afro|coil/i)
      ? "curly"
      : says(/\bbun\b|tied|updo|ponytail/i)
        ? "bun"
        : says(/\bbob\b|shoulder-length/i)
          ? "bob"
          : says(/\blong\b[^.]{0,20}hair|hair[^.]{0,12}\blong\b/i)
            ? "long"
            : says(/\b(short|cropped|buzz)\b[^.]{0,20}hair/i)
              ? "short"
              : dice.pick(
                  female ? ["long", "bob", "bun", "curly", "long"] : ["short", "short", "curly", "short"],
                );
  return {
    skin: named(words, skinWords) ?? skins[dice.whole(0, 5)]!,
    hair,
    hairStyle: hairStyle as Look["hairStyle"],
    clothes: named(words.match(clothing)?.[0] ?? "", clothWords) ?? dice.pick(cloths),
    garment: says(/dress|gown/i)
      ? "dress"
      : says(/coat|jacket|suit|uniform|blazer/i)
        ? "coat"
        : says(/sweater|jumper|hoodie|pullover|t-shirt/i)
          ? "sweater"
          : dice.pick(["coat", "shirt", "sweater"]),
    female,
    beard: !female && (says(/beard|stubble|moustache|mustache/i) || dice.chance(0.3)),
    old,
    eyes:
      named(words.match(/\w+[ -]eye/i)?.[0] ?? "", eyeWords) ?? dice.pick(["#4a3322", "#3b5d78", "#4f6b45"]),
    glasses: says(/glasses|spectacles/i) || dice.chance(0.12),
  };
}

const clothing =
  /wear(s|ing)?\b[^.]*|wardrobe:[^.]*|([\w-]+ ){1,3}(coat|dress|jacket|sweater|jumper|shirt|suit|gown|uniform|hoodie|blazer)/i;

type Named = [RegExp, string][];

function named(words: string, colours: Named): string | undefined {
  return colours.find(([pattern]) => pattern.test(words))?.[1];
}

const skinWords: Named = [
  [
    /\bblack\b(?=\s*([.,;]|$|wom|man\b|girl|boy|ethn|actor|actress|person|skin))|african|ebony|(deep|dark)( brown)? skin/i,
    skins[5]!,
  ],
  [/south asian|indian|brown skin|indigenous|pacific/i, skins[3]!],
  [/latin|hispanic|middle eastern|olive|tan(ned)? skin|mixed/i, skins[2]!],
  [/east asian|southeast asian|medium skin|warm skin/i, skins[1]!],
  [
    /\bwhite\b(?=\s*([.,;]|$|wom|man\b|girl|boy|ethn|actor|actress|person|skin))|caucasian|\bfair\b|\bpale\b|(light|ivory) skin/i,
    skins[0]!,
  ],
];
const hairWords: Named = [
  [/(black|raven|jet)[^.,;]{0,24}hair/i, hairs[0]!],
  [/(auburn|red|ginger|copper)[^.,;]{0,24}hair/i, hairs[5]!],
  [/(blond|golden|sandy)[^.,;]{0,24}hair/i, hairs[4]!],
  [/(gr[ea]y|silver|white|salt)[^.,;]{0,24}hair/i, hairs[6]!],
  [/(dark brown|chestnut)[^.,;]{0,24}hair/i, hairs[1]!],
  [/(light brown)[^.,;]{0,24}hair/i, hairs[3]!],
  [/brown[^.,;]{0,24}hair/i, hairs[2]!],
];
const clothWords: Named = [
  [/charcoal|black/i, "#2b2d33"],
  [/navy|dark blue/i, "#24345a"],
  [/blue|denim/i, "#3f6a9c"],
  [/burgundy|crimson|red/i, "#9b3130"],
  [/green|olive/i, "#4d6b4a"],
  [/yellow|mustard/i, "#d0a13a"],
  [/white|cream|ivory|linen/i, "#e5ded0"],
  [/brown|leather|tweed|beige|tan|khaki/i, "#7d5b3d"],
  [/gr[ea]y|silver/i, "#7a7f88"],
  [/purple|violet/i, "#6b4a80"],
  [/pink|rose/i, "#c77f8d"],
];
const cloths = [
  "#24345a",
  "#7d3b34",
  "#4d6b4a",
  "#d0a13a",
  "#5b5f6b",
  "#6b4a80",
  "#b5623a",
  "#2f6f73",
  "#8a8577",
];
const eyeWords: Named = [
  [/blue|gr[ea]y/i, "#4b7ba3"],
  [/green|hazel/i, "#5b7a4a"],
  [/brown|dark|black|amber/i, "#4a3322"],
];
