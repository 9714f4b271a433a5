export interface ActingInfluence {
  name: string;
  /** How it is heard, where it is. */
  vocalEnergy?: string;
}

/** Kinds of screen presence that an actor can take after. All of them are invented; none is a person. */
export const actingInfluences: { group: string; influences: ActingInfluence[] }[] = [
  {
    group: "Classic Hollywood",
    influences: [
      { name: "Smouldering Heartthrob", vocalEnergy: "mumbled intensity" },
      { name: "Restless Rebel", vocalEnergy: "vulnerable rebellion" },
      { name: "Silver-Screen Swan", vocalEnergy: "elegant and poised" },
      { name: "Noble Statesman", vocalEnergy: "dignified authority" },
      { name: "Screwball Heiress" },
    ],
  },
  {
    group: "Method Actors",
    influences: [
      { name: "Vanishing Shapeshifter", vocalEnergy: "transformative commitment" },
      { name: "Backstreet Hustler", vocalEnergy: "street-smart edge" },
      { name: "Human Chameleon", vocalEnergy: "chameleon range" },
      { name: "Kitchen-Sink Realist", vocalEnergy: "precise and layered" },
      { name: "Raw Nerve", vocalEnergy: "vulnerable and unpredictable" },
    ],
  },
  {
    group: "Modern Icons",
    influences: [
      { name: "Steady Captain", vocalEnergy: "commanding authority with warmth" },
      { name: "Stage-Trained Queen", vocalEnergy: "regal and versatile" },
      { name: "Quiet Powerhouse", vocalEnergy: "powerful emotional depth" },
      { name: "Genre Hopper", vocalEnergy: "versatile character work" },
      { name: "Indie Darling" },
      { name: "Cool Operator" },
    ],
  },
  {
    group: "Comedy",
    influences: [
      { name: "Human Whirlwind", vocalEnergy: "manic energy and range" },
      { name: "Fast-Talking Charmer", vocalEnergy: "rapid-fire warmth" },
      { name: "Razor Wit", vocalEnergy: "sharp wit and intelligence" },
      { name: "Straight-Faced Partner" },
      { name: "Accident Waiting to Happen" },
    ],
  },
  {
    group: "Action",
    influences: [
      { name: "Relentless Avenger", vocalEnergy: "fierce intensity" },
      { name: "Reluctant Gunslinger", vocalEnergy: "calm and understated" },
      { name: "High-Wire Heroine", vocalEnergy: "graceful strength" },
      { name: "Wisecracking Cop" },
      { name: "Silent Bodyguard" },
    ],
  },
  {
    group: "International",
    influences: [
      { name: "Thundering Swordsman", vocalEnergy: "explosive intensity" },
      { name: "Riviera Romantic", vocalEnergy: "romantic charisma" },
      { name: "Velvet Mastermind", vocalEnergy: "cold precision" },
      { name: "New Wave Muse" },
      { name: "Neorealist Everyman" },
      { name: "Musical Superstar" },
    ],
  },
];

/** By the name of the influence. */
export const vocalEnergies: ReadonlyMap<string, string> = new Map(
  actingInfluences
    .flatMap(({ influences }) => influences)
    .flatMap(({ name, vocalEnergy }) => (vocalEnergy ? [[name, vocalEnergy] as const] : [])),
);
