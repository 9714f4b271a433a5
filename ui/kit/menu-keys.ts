/** Where a key moves the focus in a menu of `count` lines; `at` is -1 while none has it. */
export function lineAfterKey(key: string, at: number, count: number): number | undefined {
  if (count === 0) return undefined;
  switch (key) {
    case "ArrowDown":
      return (at + 1) % count;
    case "ArrowUp":
      return at <= 0 ? count - 1 : at - 1;
    case "Home":
      return 0;
    case "End":
      return count - 1;
    default:
      return undefined;
  }
}

/** The line that typing leads to. One letter again and again walks through the lines that begin with it; several
 *  different ones spell the beginning of a line. */
export function lineByTyping(labels: readonly string[], at: number, typed: string): number | undefined {
  const letters = [...typed.toLowerCase()];
  const repeated = letters.every((letter) => letter === letters[0]);
  const wanted = repeated ? letters[0]! : typed.toLowerCase();
  const first = repeated ? at + 1 : Math.max(at, 0);
  for (let step = 0; step < labels.length; step++) {
    const position = (first + step) % labels.length;
    if (beginning(labels[position]!).startsWith(wanted)) return position;
  }
  return undefined;
}

/** Emoji and signs before a label's first word are not typed. */
function beginning(label: string): string {
  return label.replace(/^[^\p{L}\p{N}]+/u, "").toLowerCase();
}
