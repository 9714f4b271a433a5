declare module "nspell" {
  export interface Speller {
    correct(word: string): boolean;
    suggest(word: string): string[];
    add(word: string): void;
    /** Words of a text, one a line. */
    personal(words: string): void;
  }
  export default function nspell(aff: Uint8Array, dic: Uint8Array): Speller;
}
