const syllables = "tx ph vx kr zf bw qr nv xk jv wk gz fk vr mk tz dv pw".split(" ");

/** A word that no picture model knows yet. The same name gives the same word. */
export function generateTriggerWord(name: string): string {
  let hash = 0;
  for (let index = 0; index < name.length; index++) {
    hash = (Math.imul(hash, 31) + name.charCodeAt(index)) | 0;
  }
  const number = Math.abs(hash);
  const syllable = (bits: number) => syllables[(number >>> bits) % syllables.length];
  return `${syllable(0)}${syllable(4)}${((number >>> 8) % 90) + 10}`;
}

/** Plain letters may be a word that the model has seen. */
export function mayConflictTrigger(word: string): boolean {
  return /^[a-z]{3,}$/.test(word);
}
