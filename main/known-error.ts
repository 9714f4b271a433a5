/** What is the matter when nothing came of an order. */
export type Trouble =
  | "likeness"
  | "download"
  | "contentFilter"
  | "session"
  | "throttle"
  | "corruptSegment"
  /** The message itself tells the user what to know and to do. */
  | "told";

/** An error that knows what is the matter, so that its message can be worded anew and changes nothing else: whoever
 *  explains it goes by the kind. */
export class KnownError extends Error {
  /** Absent when only the words of a service tell. */
  readonly kind?: Trouble;

  constructor(message: string, kind: Trouble | undefined, options?: ErrorOptions) {
    super(message, options);
    this.kind = kind;
  }
}

/** What a service speaks of. */
export function troubleIn(words: string): Trouble | undefined {
  return signs.find(([, pattern]) => pattern.test(words))?.[0];
}

/** In the order in which they are tried. */
const signs: [Trouble, RegExp][] = [
  ["likeness", /partner_validation_failed|likeness/i],
  ["download", /download (?:failed|truncated|produced)|empty\/truncated|too many redirects/i],
  [
    "contentFilter",
    /(?:status=|\(|HTTP )422\b|content[_ ]?policy|moderation|flagged|nsfw|safety|prohibited|violat|unprocessable/i,
  ],
  [
    "session",
    /(?:status=|\(|HTTP )40[13]\b|unauthorized|must be signed in|not signed in|token[^a-z]{0,3}expired|expired[^a-z]{0,3}token|invalid[^a-z]{0,3}(?:jwt|token)/i,
  ],
  ["throttle", /(?:status=|\(|HTTP )429\b|rate limit|too many requests|quota exceeded/i],
  ["corruptSegment", /invalid before stitch|refusing to stitch|corrupt/i],
];
