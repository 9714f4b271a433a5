/** What an idea's words say about where a scene plays. The first that fits wins. */
export const places: [RegExp, string][] = [
  [/kitchen/, "INT. KITCHEN"],
  [/lighthouse/, "INT. LIGHTHOUSE"],
  [/diner|caf[eé]|coffee/, "INT. DINER"],
  [/\bbar\b|saloon|pub\b/, "INT. BAR"],
  [/hospital|ward\b|surgeon/, "INT. HOSPITAL CORRIDOR"],
  [/police|interrogat/, "INT. INTERROGATION ROOM"],
  [/office|boardroom/, "INT. OFFICE"],
  [/court(room)?\b|judge|trial/, "INT. COURTROOM"],
  [/school|classroom|teacher/, "INT. CLASSROOM"],
  [/church|wedding|priest/, "INT. CHURCH"],
  [/library|bookshop/, "INT. LIBRARY"],
  [/spaceship|starship|space station|astronaut|orbit/, "INT. SPACE STATION"],
  [/submarine/, "INT. SUBMARINE"],
  [/elevator|\blift\b/, "INT. ELEVATOR"],
  [/hotel|motel/, "INT. HOTEL ROOM"],
  [/theat(er|re)|backstage/, "INT. THEATRE"],
  [/train|subway/, "INT. TRAIN CARRIAGE"],
  [/\bcar\b|\btaxi\b|driv(e|ing)/, "INT. CAR"],
  [/warehouse|factory/, "INT. WAREHOUSE"],
  [/cave|mine\b/, "INT. CAVE"],
  [/castle|throne|palace/, "INT. THRONE ROOM"],
  [/bedroom/, "INT. BEDROOM"],
  [/apartment|flat\b|living room|at home/, "INT. APARTMENT"],
  [/rooftop|\broof\b/, "EXT. ROOFTOP"],
  [/beach|shore|seaside/, "EXT. BEACH"],
  [/\bship\b|\bboat\b|\bsea\b|ocean|harbou?r/, "EXT. HARBOUR"],
  [/forest|woods|jungle/, "EXT. FOREST"],
  [/desert/, "EXT. DESERT"],
  [/mountain|cliff|snow/, "EXT. MOUNTAIN PASS"],
  [/garden|park\b/, "EXT. PARK"],
  [/farm|field|barn/, "EXT. FARM"],
  [/cemetery|grave|funeral/, "EXT. CEMETERY"],
  [/bridge/, "EXT. BRIDGE"],
  [/station|platform/, "EXT. STATION PLATFORM"],
  [/street|alley|city|market/, "EXT. STREET"],
  [/village|town/, "EXT. TOWN SQUARE"],
];

export const times: [RegExp, string][] = [
  [/midnight|night|moon|stars/, "NIGHT"],
  [/sunrise|dawn/, "DAWN"],
  [/sunset|dusk|evening/, "DUSK"],
  [/morning|breakfast/, "MORNING"],
];

/** People that an idea speaks of without a name. */
export const roles =
  /\b(detective|thief|doctor|nurse|surgeon|king|queen|knight|wizard|witch|robot|android|astronaut|captain|pilot|soldier|spy|agent|teacher|student|chef|waitress|waiter|bartender|driver|lawyer|judge|priest|farmer|sheriff|cowboy|pirate|musician|painter|writer|scientist|hacker|ghost|vampire|alien|mother|father|daughter|son|sister|brother|grandmother|grandfather|husband|wife|bride|groom|boss|keeper|stranger|neighbou?r|boy|girl|woman|man)\b/gi;

/** Capital letters that begin a sentence, not a person. */
export const notNames = new Set(
  `A After All Also An And Another As At Because Before Behind Both But By Continue During Each Every Finally For From
  Give He Her Here His How I If In Inside Into It Its Just Last Late Later Let Make Maybe Meanwhile My Near Next No Nobody
  Not Now Old On Once One Or Our Outside Over Put Scene She Show So Some Someone Soon Suddenly That The Their Then There
  They This Three Through Two Under Until We Well What When Where While Who With Without Write You Young Your
  Monday Tuesday Wednesday Thursday Friday Saturday Sunday January February March April May June July August September
  October November December Christmas`
    .split(/\s+/)
    .filter(Boolean),
);

/** One says the first line, the other answers. */
export const exchanges: [string, string][] = [
  ["You came.", "You knew I would."],
  ["How long have you been standing there?", "Long enough."],
  ["Tell me this isn't what it looks like.", "It's worse. Sit down."],
  ["We don't have much time.", "We never did."],
  ["I thought you'd be angry.", "I was. Then I got tired."],
  ["You could have called.", "And said what?"],
  ["Whose idea was this?", "Yours. You just don't remember it yet."],
  ["Look at me and say it again.", "I can't. That's the trouble."],
  ["What happens if we're wrong?", "Then at least we'll know."],
  ["Give me one good reason.", "I'll give you two. You won't like either."],
  ["Somebody has to stay.", "It was always going to be me."],
  ["Do you hear that?", "I've been hearing it all day."],
  ["You kept it. All this time.", "Some things you don't throw away."],
  ["That's not how I remember it.", "You weren't there for the end."],
  ["Are you afraid?", "Ask me tomorrow."],
  ["We had a deal.", "We had a dream. It isn't the same."],
  ["Don't open it.", "I already did."],
  ["And if they ask?", "Tell them the truth. Nobody ever believes it."],
  ["You're shaking.", "It's cold. Let it be the cold."],
  ["One more chance. That's all I want.", "That's all anybody wants."],
];

export const pauses = [
  "A long silence. Neither of them looks away.",
  "Something falls in the next room. They both turn.",
  "The light changes. For a moment nobody moves.",
  "A step closer. Then another.",
  "A hand reaches out, and stops halfway.",
  "Somewhere far off, a bell.",
];

export const manners = [
  "quietly",
  "without turning",
  "almost a smile",
  "under the breath",
  "too fast",
  "after a beat",
];
