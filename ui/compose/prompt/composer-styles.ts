/** Composers whom nobody else has: their names go into the prompt, so each says what one hears. */

export interface ComposerStyle {
  id: string;
  name: string;
  /** What they scored. */
  subtitle: string;
}

export const composerStyleCatalog: { era: string; composers: ComposerStyle[] }[] = [
  {
    era: "Classical Era",
    composers: [
      { id: "golden-strings", name: "Golden Age Strings", subtitle: "Farewell at Dawn, The Emerald Coast" },
      {
        id: "shrieking-violins",
        name: "Stabbing Violins",
        subtitle: "The Locked Staircase, Room Without Doors",
      },
      {
        id: "desert-whistle",
        name: "Desert Whistle and Guitar",
        subtitle: "Nine Graves West, The Silver Spur",
      },
      { id: "jazz-brass-noir", name: "Midnight Saxophone", subtitle: "A Lie for Every Hour, Harbour Street" },
      {
        id: "epic-biblical-brass",
        name: "Cathedral Brass",
        subtitle: "The Last Emperor's Road, Salt and Fire",
      },
    ],
  },
  {
    era: "Modern Orchestral",
    composers: [
      { id: "heroic-fanfare", name: "Soaring Fanfare", subtitle: "Beyond the Ninth Star, The Lost Compass" },
      {
        id: "ticking-ostinato",
        name: "Ticking Strings and Low Brass",
        subtitle: "The Clockmaker's War, Descent",
      },
      { id: "celtic-choir", name: "Highland Choir", subtitle: "The Ring of Heather, Winterkeep" },
      {
        id: "dark-carnival",
        name: "Crooked Carnival Waltz",
        subtitle: "The Paper Prince, Miss Hollow's House",
      },
      { id: "solo-cello", name: "Weeping Solo Cello", subtitle: "Letters Never Sent, The Grey Season" },
      { id: "tribal-percussion", name: "Thundering Taiko", subtitle: "Siege of the Red Gate, Ironback" },
      { id: "waltzing-piano", name: "Tender Piano Waltz", subtitle: "The Lighthouse Years, Paper Boats" },
    ],
  },
  {
    era: "Electronic & Synth",
    composers: [
      { id: "neon-analogue", name: "Neon Analogue Dreams", subtitle: "Rain on Sector Nine, The Glass City" },
      { id: "slasher-pulse", name: "Two-Note Synth Dread", subtitle: "The Night Caller, Elm and Fourth" },
      { id: "noise-and-piano", name: "Broken Piano and Static Hum", subtitle: "The Founders, Cold Server" },
      { id: "arpeggio-chase", name: "Racing Arpeggios", subtitle: "Redline, Thirteen Minutes" },
      { id: "drone-cathedral", name: "Sub-Bass Cathedral", subtitle: "The Visitor's Grammar, Black Tide" },
    ],
  },
  {
    era: "Minimalist & Atmospheric",
    composers: [
      {
        id: "turning-patterns",
        name: "Turning Patterns",
        subtitle: "A World Out of Step, The Hours Between",
      },
      { id: "frozen-strings", name: "Frozen Strings", subtitle: "Icefield, The Quiet Coast" },
      { id: "tape-and-piano", name: "Felt Piano and Tape Echo", subtitle: "Small Rooms, After the Ferry" },
      { id: "breathing-organ", name: "Breathing Organ", subtitle: "The Far Orbit, Evensong" },
    ],
  },
  {
    era: "Animation & Japanese",
    composers: [
      {
        id: "meadow-orchestra",
        name: "Summer Meadow Orchestra",
        subtitle: "The Wind's Postman, Grandmother Fox",
      },
      {
        id: "cyber-chant",
        name: "Ritual Chant and Circuits",
        subtitle: "Doll Without Strings, Tokyo Undertow",
      },
      { id: "big-band-space", name: "Big Band in Orbit", subtitle: "The Blue Bounty, Saturn After Hours" },
    ],
  },
  {
    era: "TV Composers",
    composers: [
      { id: "court-and-dragons", name: "Lone Cello of the Court", subtitle: "The Salt Throne" },
      { id: "small-town-dread", name: "Small-Town Synth Mystery", subtitle: "The Lake Below, Exit Hollow" },
      { id: "dynasty-piano", name: "Detuned Piano Dynasty", subtitle: "The Heirs of Mercer Street" },
      { id: "dry-desert-guitar", name: "Dry Desert Guitar", subtitle: "The Chemist's Year, Mesa County" },
    ],
  },
];
