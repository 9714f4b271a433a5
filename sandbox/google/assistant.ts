import type { Question } from "./question.ts";

interface Wish {
  words: RegExp;
  reply: string;
  /** The action's name and how its arguments are found in the filmmaker's words. */
  action?: string;
  given?: (said: string) => object;
}

const scene = (said: string) => ({ sceneNumber: Number(said.match(/scene (\d+)/i)?.[1] ?? 1) });

/** What the filmmaker may want, the particular before the general. */
const wishes: Wish[] = [
  {
    words: /\brate\b.*\btake \d+/i,
    reply: "Noted on the slate.",
    action: "RATE_TAKE",
    given: (said) => ({
      ...scene(said),
      takeNumber: Number(said.match(/take (\d+)/i)?.[1]),
      rating: said.match(/green|yellow|red/i)?.[0].toLowerCase() ?? "green",
    }),
  },
  {
    words: /\bscene \d+\b.*\b\d+ ?(s|sec\w*|min\w*)\b/i,
    reply: "Scene timed.",
    action: "SET_SCENE_DURATION",
    given: (said) => {
      const [, amount, unit] = said.match(/(\d+) ?(s|sec|min)\w*\b/i) ?? [];
      const seconds = Number(amount) * (unit?.toLowerCase() === "min" ? 60 : 1);
      return { ...scene(said), durationSecs: Math.min(120, Math.max(5, seconds)) };
    },
  },
  {
    words: /\b(notes?|direction)\b.*\bscene \d+/i,
    reply: "I'll tell them exactly that.",
    action: "SET_DIRECTOR_NOTES",
    given: (said) => ({ ...scene(said), notes: said.replace(/^.*?scene \d+\s*:?\s*/i, "") }),
  },
  {
    words: /\b(look|style|aesthetic)\b/i,
    reply: "Good instinct. Setting it, then we test one frame before we fall in love.",
    action: "SET_STYLE",
    given: (said) => ({
      contentMode: /anim|anime|cartoon|cgi|stop-motion/i.test(said) ? "animation" : "live-action",
      lookStyle:
        said.match(/horror|western|documentary|noir|sci-fi|drama|anime|stop-motion/i)?.[0].toLowerCase() ??
        "cinematic",
      lookStyleCustom: said,
    }),
  },
  {
    words: /\bcast\b.*\bas\b/i,
    reply: "Let me see who we have for that.",
    action: "CAST_CHARACTER",
    given: (said) => ({
      characterName: said.match(/\bas ([\w' -]+)/i)![1]!.toUpperCase(),
      description: said,
    }),
  },
  {
    words: /\b(clear|erase|delete|wipe)\b.*\b(script|screenplay|everything)/i,
    reply: "That empties the page. Say the word and I'll do it; there is a snapshot to go back to.",
    action: "CLEAR_SCRIPT",
  },
  {
    words: /\b(continue|add|append|extend)\b.*\b(scenes?|script|story)/i,
    reply: "Good, it needs another turn. Writing it at the end, nothing above gets touched.",
    action: "APPEND_SCRIPT",
    given: (said) => ({ description: said }),
  },
  {
    words: /\b(write|turn .* into|adapt|draft)\b.*\b(script|screenplay|scenes?|story|film)/i,
    reply: "Writing it live into the editor now. Read it as it comes and tell me where it lies.",
    action: "WRITE_SCRIPT",
    given: (said) => ({ description: said }),
  },
  {
    words: /\b(optimi[sz]e|enhance the script)\b/i,
    reply: "I'll sharpen what the camera sees. Story and dialogue stay yours.",
    action: "OPTIMIZE_SCRIPT",
  },
  {
    words: /\bstoryboards?\b/i,
    reply: "Drawing the frames for it.",
    action: "GENERATE_STORYBOARD",
    given: scene,
  },
  {
    words: /\b(opening|first|key) frame\b/i,
    reply: "Composing the first frame.",
    action: "GENERATE_OPENING_FRAME",
    given: scene,
  },
  {
    words: /\b(screen tests?|body shots?|wardrobe)\b/i,
    reply: "Getting them in costume.",
    action: "GENERATE_SCREEN_TESTS",
    given: scene,
  },
  { words: /\b(location|plate)\b/i, reply: "Scouting it now.", action: "GENERATE_LOCATION", given: scene },
  {
    words: /\b(rough cut|assemble)\b/i,
    reply: "Best takes, in order, no polish. You'll hate two cuts and keep the rest.",
    action: "ASSEMBLE_ROUGH_CUT",
  },
  {
    words: /\b(music|score)\b/i,
    reply: "Something that knows when to shut up.",
    action: "GENERATE_MUSIC",
    given: (said) => ({ direction: said }),
  },
  {
    words: /\b(film|shoot|render)\b.*\b(all|everything|whole)\b/i,
    reply: "That is every scene in one go. Check the total in the cost report and give me a yes first.",
  },
  {
    words: /\b(yes|go ahead|confirmed?)\b.*\b(film|shoot|render)\b/i,
    reply: "Rolling.",
    action: "RUN_DIRECTOR_PIPELINE",
    given: scene,
  },
  {
    words: /\b(film|shoot|render|direct) (it|this|that|scene)\b/i,
    reply: "Ready when you are. It costs about what the report says for that scene. Shall I roll?",
  },
  {
    words: /\b(vertical|widescreen|square|16:9|9:16|1:1|4:3|2\.39:1)\b/i,
    reply: "Format set.",
    action: "SET_ASPECT_RATIO",
    given: (said) => ({
      aspectRatio:
        said.match(/16:9|9:16|1:1|4:3|2\.39:1/)?.[0] ??
        (/vertical/i.test(said) ? "9:16" : /square/i.test(said) ? "1:1" : "2.39:1"),
    }),
  },
  {
    words: /\b(go to|open|switch to)\b.*\b(write|cast|render|direct|edit|compose|feedback)\b/i,
    reply: "There.",
    action: "NAVIGATE_TO_TAB",
    given: (said) => ({
      tab: said.match(/write|cast|render|direct|edit|compose|feedback/i)![0].toLowerCase(),
    }),
  },
  {
    words: /\block\b/i,
    reply: "Locked. Nobody changes a coat on my watch.",
    action: "LOCK_SCENE",
    given: scene,
  },
  {
    words: /\bprepare production\b/i,
    reply: "Dressing the whole cast in the look.",
    action: "PREPARE_PRODUCTION",
  },
  {
    words: /\b(actor|actress)\b/i,
    reply: "I know the type. Building them.",
    action: "CREATE_ACTOR",
    given: (said) => ({ description: said }),
  },
];

/** Answers the way a seasoned assistant director would: briefly, and with at most one action at the end. */
export function chat({ said, system }: Question): string {
  const wish = wishes.find(({ words }) => words.test(said));
  if (wish)
    return wish.action
      ? `${wish.reply}\nACTION:${wish.action} ${JSON.stringify(wish.given?.(said) ?? {})}`
      : wish.reply;
  if (/\(empty — no script written yet\)/.test(system)) {
    return "Blank page, best moment of any film. Who wants something badly, and who is in the way? Two sentences will do.";
  }
  const script = system.split("CURRENT SCREENPLAY IN EDITOR")[1] ?? system;
  const headings = script.match(/^\s*(INT|EXT)\b.*$/gim) ?? [];
  const first = headings[0]?.trim();
  return `You have ${headings.length || "no"} scene${headings.length === 1 ? "" : "s"} on the page${first ? `, opening on ${first}` : ""}. I'd fix the look first, then the location, then shoot. What bothers you most?`;
}
