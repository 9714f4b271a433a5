/** What was selected in a chat, as its answer was written: the plain text beside it on the clipboard has lost the headings, lists
 *  and bold names. Empty for other pages and programs: word processors write <b>. */
export function markdownOfPage(html: string): string {
  if (!/<strong\b/i.test(html)) return "";
  return markdownOf(new DOMParser().parseFromString(html, "text/html").body).trim();
}

function markdownOf(node: Node): string {
  if (node instanceof Text) return linesIn(node);
  const { tagName = "" } = node as Partial<HTMLElement>;
  if (tagName === "PRE") return `\n\n\`\`\`\n${node.textContent}\n\`\`\`\n\n`;
  const parts = [...node.childNodes].map(markdownOf);
  const words = parts.join("").trim();
  const level = /^H(\d)$/.exec(tagName)?.[1];
  if (level) return `\n\n${"#".repeat(Number(level))} ${words}\n\n`;
  const write = written[tagName];
  return write ? write(words, parts) : parts.join("");
}

const written: Record<string, (words: string, parts: string[]) => string> = {
  STRONG: (words) => words && `**${words}**`,
  EM: (words) => words && `*${words}*`,
  BR: () => "\n",
  HR: () => "\n\n---\n\n",
  P: (words) => `\n\n${words}\n\n`,
  DIV: (words) => `\n\n${words}\n\n`,
  LI: (words) => `\n- ${words}`,
  BLOCKQUOTE: (words) => `\n\n${words.replaceAll(/^/gm, "> ")}\n\n`,
  TABLE: (words) => `\n\n${words}\n\n`,
  TR: (_, parts) => `\n|${parts.join("")}`,
  TH: (words) => `${words}|`,
  TD: (words) => `${words.replaceAll(/\n+/g, "<br>")}|`,
  STYLE: () => "",
};

/** Most chats leave an answer's own line ends in the page, where one sees a space. Other pages have them anywhere. */
function linesIn({ data, previousSibling, nextSibling }: Text): string {
  const isEnd = (above: string) => /[.!?…。"”»」)）]\s*$/.test(above) || (!above.trim() && previousSibling);
  const isAheadOfName = (below: string) => !below.trim() && nextSibling?.nodeName === "STRONG";
  return data
    .split("\n")
    .reduce((above, below) => above + (isEnd(above) || isAheadOfName(below) ? "\n" : " ") + below);
}
