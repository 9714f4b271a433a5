/** What an idea's words say about where a scene plays. The first that fits wins. */
export const places: [RegExp, string][] = [
  [/\bbalcon(y|ies)\b/, "EXT. BALCONY"],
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
  [/\bship\b|\bboat\b|ferry|\bsea\b|ocean|harbou?r/, "EXT. HARBOUR"],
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
  Int Ext Day Night Dawn Dusk Morning Noon Afternoon Evening Midnight Today Tonight Tomorrow Yesterday Spring Summer
  Autumn Winter Rain Snow Fog Wind Storm Silence Monday Tuesday Wednesday Thursday Friday Saturday Sunday January February March April May June July August September
  October November December Christmas`
    .split(/\s+/)
    .filter(Boolean),
);

/** Two people take turns. The first two lines open the scene, the last four turn it and end it; those between can be left
 *  out where there is less time. */
export const dialogues = [
  {
    about: /wait|late|station|platform|bench|ferry|harbou?r|train|airport|arriv|return|back\b/i,
    lines: [
      "Is this seat taken?",
      "I'm waiting for somebody.",
      "Are they late?",
      "Forty years.",
      "That's a long time to keep a seat.",
      "It's a good seat.",
      "What will you say when they come?",
      "I had a speech. I've forgotten it.",
      "That's all right. I forgot mine, too.",
      "You're late.",
    ],
  },
  {
    about: /light|lamp|apartment|flat\b|house|move|neighbou?r|landlord|leav|pack/i,
    lines: [
      "You said you'd be gone by now.",
      "I said I'd go when the light was fixed.",
      "It's one bulb.",
      "Then it won't take you long.",
      "You could have asked somebody else.",
      "I did. They all said: ask the one who lives here.",
      "I've had the new bulb in my pocket since March.",
      "Since March? Why didn't you say so?",
      "Because then you'd be gone by now.",
      "Put it back in your pocket.",
    ],
  },
  {
    about: /steal|stole|heist|safe\b|rob|thie|plan|escape|vault|bank|gun|police|chase/i,
    lines: [
      "Did you bring the plan?",
      "I thought you were the plan.",
      "We have five minutes before they notice.",
      "Notice what?",
      "That the safe is empty.",
      "It was empty when we came.",
      "At least tell me you parked the van.",
      "Of course I parked the van. Up on the hill.",
      "It's just rolling past behind you.",
      "Well. Somebody's getting away.",
    ],
  },
  {
    about: /cook|kitchen|recipe|soup|bake|dinner|meal|grandmother|taste|restaurant/i,
    lines: [
      "It tastes exactly like hers.",
      "It should. I found her recipe.",
      "She never wrote anything down.",
      "She wrote this down. She knew you'd ask.",
      "You always hated cooking.",
      "I hated cooking alone.",
      "What does it say on the back?",
      '"Always cook for two. One day they\'ll knock."',
      "And did you?",
      "Every night since you left.",
    ],
  },
  {
    about: /secret|spy|whisper|hide|hid\b|conspir|know|truth|lie\b|office/i,
    lines: [
      "Who else knows about this?",
      "Nobody. You, me and my mother.",
      "You told your mother?",
      "She asked how my day was.",
      "And what did she say?",
      "That I should wear a scarf.",
      "Can she keep a secret?",
      "She's kept one from me all my life.",
      "Which one?",
      "I don't know. She's very good.",
    ],
  },
  {
    about: /key|letter|door|suitcase|love|marri|divorce|ex-|goodbye|caf[eé]|ring\b/i,
    lines: [
      "You kept the key.",
      "You never asked for it back.",
      "I moved out four years ago.",
      "I know. I carried the boxes.",
      "Why is my name still on the door?",
      "The screws are stuck.",
      "I wrote to you. You never answered.",
      "I answered every letter.",
      "Not one of them reached me.",
      "I sent them here. In case you came home.",
    ],
  },
];

export const pauses = [
  "A long silence. Neither of them looks away.",
  "Something falls in the next room. They both turn.",
  "The light changes. For a moment nobody moves.",
  "A step closer. Then another.",
  "A hand reaches out, and stops halfway.",
  "Somewhere far off, a bell.",
];

export const manners = ["quietly", "without turning", "almost a smile", "after a moment"];
