/** The short films that show how the studio works. The menu offers them in this order. */
export const tutorials = [
  {
    id: "the-basics",
    title: "The Basics",
    description:
      "A quick intro to Quillo Zurere — write a script, build your cast, and shoot your first AI take.",
  },
  {
    id: "the-pickup-shot",
    title: "The Pickup Shot",
    description:
      "How to use a pickup shot to patch continuity, cover cuts, and add coverage without reshooting the whole scene.",
  },
] as const;
