/** What a language model wrote when it was asked for a text. Models like to put a fence around it, and to announce it. */
export function withoutRemarks(answer: string): string {
  const fenced = /^```[^\n]*\n(.*)^```/ms.exec(answer)?.[1] ?? answer;
  return fenced
    .replace(/^```.*$/gm, "")
    .trim()
    .replace(announcement, "");
}

const announcement =
  /^(?:(?:sure|certainly|absolutely|of course|okay)[!,.]|here(?:['’]s| is| are) )[^\n:]*:\s+/i;
