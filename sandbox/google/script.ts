/** A moment of a scene: what is seen, and what somebody says in it. */
export interface Moment {
  see: string;
  lines: { speaker: string; text: string }[];
}

/** The moments of a scene's text, in order. Its actions stand in `[ACTION: …]`; the lines are given apart, because the
 *  caller knows better than the text who speaks. */
export function momentsOf(scene: string, lines: Moment["lines"]): Moment[] {
  if (lines.length === 0 && !/^\s*\[/m.test(scene)) return plainMoments(scene);
  const moments: Moment[] = [];
  const left = [...lines];
  let seen: string[] = [];
  for (const row of scene.split("\n")) {
    seen.push(...actionIn(row));
    const line = spokenIn(row, left);
    if (!line) continue;
    moments.push({ see: seen.join(" "), lines: [line] });
    seen = [];
  }
  for (const line of left) moments.push({ see: "", lines: [line] });
  if (seen.length > 0 || moments.length === 0) moments.push({ see: seen.join(" "), lines: [] });
  return moments;
}

/** The same for bare lines, as they stand on the page. */
function plainMoments(scene: string): Moment[] {
  let speaker = "";
  const rows = scene.split("\n").filter((row) => row.trim());
  const moments = rows.flatMap((row): Moment[] => {
    const text = row.trim();
    const said = speaker;
    speaker = /\p{Lu}/u.test(text) && text === text.toUpperCase() ? text : "";
    if (speaker) return [];
    return [said ? { see: "", lines: [{ speaker: said, text }] } : { see: text, lines: [] }];
  });
  return moments.length > 0 ? moments : [{ see: "", lines: [] }];
}

/** The same for a scene whose text has shots of its own, in `[SHOT: …]`. One moment for each. */
export function shotsOf(scene: string, lines: Moment["lines"]): Moment[] {
  const shots: Moment[] = [];
  const left = [...lines];
  const ahead: Moment = { see: "", lines: [] };
  for (const row of scene.split("\n")) {
    const shot = row.match(/^\s*\[SHOT: (.*?)\]?\s*$/)?.[1];
    if (shot) shots.push({ see: shot, lines: shots.length === 0 ? ahead.lines : [] });
    const line = spokenIn(row, left);
    if (line) (shots.at(-1) ?? ahead).lines.push(line);
  }
  shots.at(-1)?.lines.push(...left);
  return shots;
}

function actionIn(row: string): string[] {
  const action = row.match(/^\s*\[(?:ACTION|GENERAL): (.*?)\]?\s*$/)?.[1];
  return action ? [action] : [];
}

/** Takes the next line off the list when this row holds it. */
function spokenIn(row: string, left: Moment["lines"]): Moment["lines"][number] | undefined {
  return left[0] && same(row, left[0].text) ? left.shift() : undefined;
}

/** Gives every speaker a moment of their own, so that the camera can be on the right face. */
export function oneSpeakerEach(moments: Moment[]): Moment[] {
  return moments.flatMap(({ see, lines }) => {
    const turns: Moment[] = [{ see, lines: [] }];
    for (const line of lines) {
      const turn = turns.at(-1)!;
      if (turn.lines.length === 0 || turn.lines[0]!.speaker === line.speaker) turn.lines.push(line);
      else turns.push({ see: "", lines: [line] });
    }
    return turns;
  });
}

function same(row: string, line: string): boolean {
  const plain = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, "");
  return plain(line) !== "" && plain(row).includes(plain(line));
}

/** Rows of the form `  NORA: "Sit down."` */
export function linesUnder(section: string): Moment["lines"] {
  const rows = section.matchAll(/^\s*(?:\[([^\]]+)\]|([^:\n]{1,60})): "(.*)"\s*$/gm);
  return [...rows].map(([, told, speaker = told, text]) => ({ speaker: speaker!.trim(), text: text! }));
}

/** Brings moments down to a number by joining neighbours, the shortest first. Nothing that is said gets lost. */
export function joinTo(count: number, moments: Moment[]): Moment[] {
  const joined = [...moments];
  while (joined.length > Math.max(1, count)) {
    const cost = (i: number) =>
      lengthOf(joined[i]!) + lengthOf(joined[i + 1]!) + (sameSpeaker(joined[i]!, joined[i + 1]!) ? 0 : 60);
    let best = 0;
    for (let i = 1; i < joined.length - 1; i++) if (cost(i) < cost(best)) best = i;
    const [one, next] = joined.splice(best, 2) as [Moment, Moment];
    joined.splice(best, 0, { see: `${one.see} ${next.see}`.trim(), lines: [...one.lines, ...next.lines] });
  }
  return joined;
}

function lengthOf({ see, lines }: Moment): number {
  return see.length / 3 + lines.reduce((sum, line) => sum + line.text.length, 0);
}

function sameSpeaker(one: Moment, other: Moment): boolean {
  const speakers = new Set([...one.lines, ...other.lines].map((line) => line.speaker.toUpperCase()));
  return speakers.size < 2;
}

/** Deals a list into so many groups, as evenly as it goes and in order. */
export function dealInto<Item>(groups: number, items: Item[]): Item[][] {
  return Array.from({ length: groups }, (_, i) =>
    items.slice(Math.round((i * items.length) / groups), Math.round(((i + 1) * items.length) / groups)),
  );
}
