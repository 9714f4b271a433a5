/** Films and series that exist nowhere else: a title and its words say what one hears. */

export interface ScoreReference {
  id: string;
  title: string;
  desc: string;
}

export const scoreItLikeCatalog: { decade: string; scores: ScoreReference[] }[] = [
  {
    decade: "1970s",
    scores: [
      { id: "the-shark-bell", title: "The Shark Bell", desc: "two low notes that come closer and closer" },
      { id: "velvet-casino", title: "Velvet Casino", desc: "wah-wah guitar, congas, cool brass" },
      {
        id: "the-family-waltz",
        title: "The Family Waltz",
        desc: "mournful trumpet, mandolin, old-country strings",
      },
      {
        id: "starfall-crusade",
        title: "Starfall Crusade",
        desc: "full symphony orchestra, bright heroic brass",
      },
      { id: "the-empty-hotel", title: "The Empty Hotel", desc: "dissonant strings, distant bells, unease" },
      { id: "night-cab", title: "Night Cab", desc: "lonely saxophone over a sleepless city" },
      { id: "disco-squad", title: "Disco Squad", desc: "four-on-the-floor drums, swirling strings" },
      { id: "the-long-prairie", title: "The Long Prairie", desc: "harmonica, banjo, wide open quiet" },
      { id: "tower-in-flames", title: "Tower in Flames", desc: "urgent brass, rattling snare" },
      { id: "the-music-box-killer", title: "The Music Box Killer", desc: "tinkling lullaby gone wrong" },
    ],
  },
  {
    decade: "1980s",
    scores: [
      {
        id: "chrome-detective",
        title: "Chrome Detective",
        desc: "huge reverberant synth pads, blue melancholy",
      },
      { id: "bicycle-moon", title: "Bicycle Moon", desc: "childlike flute melody that takes off" },
      {
        id: "the-training-season",
        title: "The Training Season",
        desc: "power drums, electric guitar, keyboard stabs",
      },
      { id: "boulder-and-whip", title: "Boulder and Whip", desc: "galloping adventure march" },
      { id: "miami-midnight", title: "Miami Midnight", desc: "gated drums, sleek synthesizer bass" },
      { id: "the-thing-in-the-ice", title: "The Thing in the Ice", desc: "one cold heartbeat pulse" },
      { id: "piano-in-the-jungle", title: "Piano in the Jungle", desc: "native flute, oboe, choir, tears" },
      { id: "arcade-kingdom", title: "Arcade Kingdom", desc: "blips, square waves, bouncing tempo" },
      { id: "the-last-dance-hall", title: "The Last Dance Hall", desc: "soft electric piano, slow romance" },
      {
        id: "tower-of-hostages",
        title: "Tower of Hostages",
        desc: "sleigh bells, nervous strings, brass bursts",
      },
    ],
  },
  {
    decade: "1990s",
    scores: [
      { id: "the-giants-valley", title: "The Giants' Valley", desc: "awed horns over slow majestic strings" },
      {
        id: "the-great-liner",
        title: "The Great Liner",
        desc: "tin whistle, wordless voice, synthesizer sea",
      },
      { id: "code-in-the-rain", title: "Code in the Rain", desc: "industrial beats, shrill sliding brass" },
      { id: "the-listmaker", title: "The Listmaker", desc: "a solo violin that remembers" },
      { id: "seven-locked-boxes", title: "Seven Locked Boxes", desc: "rumbling low strings, metal scrapes" },
      {
        id: "diner-and-surf-guitar",
        title: "Diner and Surf Guitar",
        desc: "twanging surf guitar, hand claps",
      },
      { id: "the-feather", title: "The Feather", desc: "gentle piano, floating strings" },
      { id: "sunrise-on-the-plains", title: "Sunrise on the Plains", desc: "African choir, drums, sunrise" },
      { id: "techno-sprint", title: "Techno Sprint", desc: "relentless techno, whispered voice" },
      { id: "prison-of-hope", title: "Prison of Hope", desc: "quiet piano, slowly opening strings" },
    ],
  },
  {
    decade: "2000s",
    scores: [
      {
        id: "the-three-kingdoms-road",
        title: "The Three Kingdoms' Road",
        desc: "choirs, horns, ancient fiddles",
      },
      { id: "wheat-and-sandals", title: "Wheat and Sandals", desc: "duduk, low female voice, dusty drums" },
      { id: "the-school-of-owls", title: "The School of Owls", desc: "celesta, sly woodwinds, wonder" },
      {
        id: "amber-and-the-accordion",
        title: "Amber and the Accordion",
        desc: "toy piano, accordion, Paris in spring",
      },
      { id: "mask-of-the-city", title: "Mask of the City", desc: "one rising note, razor strings" },
      { id: "the-oil-well", title: "The Oil Well", desc: "scraping modern strings, dread" },
      { id: "spy-without-a-name", title: "Spy Without a Name", desc: "tense string ostinato, breakbeats" },
      { id: "cape-and-thunder", title: "Cape and Thunder", desc: "racing percussion, dark horn pair" },
      { id: "the-trench", title: "The Trench", desc: "fragile piano beneath a drone" },
      { id: "balloon-house", title: "Balloon House", desc: "a small waltz that grows old" },
    ],
  },
  {
    decade: "2010s",
    scores: [
      {
        id: "the-dream-heist",
        title: "The Dream Heist",
        desc: "massive slow brass, electric guitar, time running out",
      },
      {
        id: "the-campus-network",
        title: "The Campus Network",
        desc: "cold electronics, simple piano, unease",
      },
      {
        id: "organ-among-stars",
        title: "Organ Among Stars",
        desc: "church organ, swelling to the edge of space",
      },
      { id: "the-desert-convoy", title: "The Desert Convoy", desc: "war drums, distorted strings, frenzy" },
      { id: "the-drummers-hands", title: "The Drummer's Hands", desc: "big-band jazz, furious drum solos" },
      { id: "boulevard-jazz", title: "Boulevard Jazz", desc: "dancing piano, bright brass, longing" },
      { id: "basement-on-the-hill", title: "Basement on the Hill", desc: "baroque strings, sly menace" },
      {
        id: "the-heptagon-voices",
        title: "The Heptagon Voices",
        desc: "layered voices, deep groaning drones",
      },
      { id: "basement-arcade", title: "Basement Arcade", desc: "warm analogue arpeggios, mystery" },
      {
        id: "the-quiet-place-by-the-sea",
        title: "The Quiet Place by the Sea",
        desc: "harp, muted strings, held breath",
      },
    ],
  },
  {
    decade: "2020s",
    scores: [
      {
        id: "voices-of-the-dunes",
        title: "Voices of the Dunes",
        desc: "wailing voices, throat-deep drums, invented instruments",
      },
      { id: "the-physicist", title: "The Physicist", desc: "racing violins, ticking, white-hot synth" },
      { id: "plastic-paradise", title: "Plastic Paradise", desc: "sparkling pop strings, disco bass" },
      { id: "the-backwards-hour", title: "The Backwards Hour", desc: "reversed pulses, crushing bass" },
      {
        id: "a-thousand-laundromats",
        title: "A Thousand Laundromats",
        desc: "playful noise, music boxes, sudden tenderness",
      },
      { id: "the-last-outpost", title: "The Last Outpost", desc: "fingerpicked ronroco, lonely wind" },
      { id: "chess-at-midnight", title: "Chess at Midnight", desc: "elegant piano runs, sixties strings" },
      { id: "the-dinner-bell", title: "The Dinner Bell", desc: "plucked strings, polite terror" },
      {
        id: "the-sour-fairy-tale",
        title: "The Sour Fairy Tale",
        desc: "harp, celesta, a fairy tale gone sour",
      },
      { id: "match-point-techno", title: "Match Point Techno", desc: "club techno, sweat, flirtation" },
    ],
  },
];
