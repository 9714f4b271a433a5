/** Small repairs to text that is put together from pieces somebody wrote. */

export function oneLine(text = ""): string {
  return text.replace(/\s+/g, " ").trim();
}

/** "1 shot", "3 shots". */
export function counted(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? "" : "s"}`;
}

/** Ends a text with a full stop, unless it has an ending. */
export function asSentence(text: string): string {
  return /[.!?"”]$/.test(text.trim()) ? text.trim() : `${text.trim()}.`;
}
