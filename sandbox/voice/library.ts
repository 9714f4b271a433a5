/** The shared library: five voices for each gender and age. */
export interface LibraryVoice {
  voice_id: string;
  name: string;
  gender: "female" | "male";
  age: "young" | "middle_aged" | "old";
  accent: string;
  descriptive: string;
  use_case: string;
  description: string;
}

type Row = [name: string, accent: string, descriptive: string, useCase: string, description: string];

const rows: Record<LibraryVoice["gender"], Record<LibraryVoice["age"], Row[]>> = {
  female: {
    young: [
      ["Ivy", "american", "bright", "social_media", "Quick and bright, always about to laugh."],
      ["Niamh", "irish", "warm", "narrative_story", "Warm and lilting, like a story told in a kitchen."],
      ["Clara", "british", "clear", "characters_animation", "Clear and curious, with a spark of mischief."],
      ["Amara", "african", "rich", "narrative_story", "Rich and steady beyond her years."],
      ["Yuki", "japanese", "smooth", "conversational", "Smooth and gentle, with careful pauses."],
    ],
    middle_aged: [
      ["Harriet", "british", "deep", "narrative_story", "Deep and composed. She has chaired worse meetings."],
      ["Josephine", "us-southern", "raspy", "characters_animation", "Raspy, slow and amused by everything."],
      ["Priya", "indian", "clear", "informative_educational", "Clear and precise, a doctor with good news."],
      ["Elena", "spanish", "warm", "conversational", "Warm and direct, with fire underneath."],
      ["Margot", "french", "smooth", "advertisement", "Smooth and a little dangerous."],
    ],
    old: [
      ["Agnes", "scottish", "raspy", "characters_animation", "Raspy and sharp. Nobody interrupts her."],
      ["Ruth", "american", "warm", "narrative_story", "A warm grandmother who knows how it ends."],
      ["Beatrice", "british", "rich", "narrative_story", "Rich and regal, with a dry wit."],
      ["Olga", "russian", "deep", "characters_animation", "Deep and grave, each word weighed."],
      ["Dolores", "american", "bright", "conversational", "Bright, loud and on your side."],
    ],
  },
  male: {
    young: [
      ["Theo", "american", "clear", "conversational", "Clear and easy-going, the boy next door."],
      ["Finn", "irish", "bright", "characters_animation", "Bright and restless, always a plan."],
      ["Callum", "australian", "warm", "social_media", "Warm and sunny, nothing worries him."],
      ["Arjun", "indian", "smooth", "narrative_story", "Smooth and thoughtful, a quiet lead."],
      ["Lukas", "german", "deep", "narrative_story", "Deep for his age, and serious about it."],
    ],
    middle_aged: [
      ["Walter", "american", "deep", "narrative_story", "Deep and tired, a detective at closing time."],
      ["Edmund", "british", "smooth", "narrative_story", "Smooth and polished, with a secret."],
      ["Hank", "us-southern", "raspy", "characters_animation", "A raspy drawl with dust in it."],
      ["Kofi", "african", "rich", "informative_educational", "Rich and commanding, but kind."],
      ["Étienne", "french", "warm", "conversational", "Warm and charming, never in a hurry."],
    ],
    old: [
      ["Angus", "scottish", "raspy", "characters_animation", "A raspy sea captain who has seen it all."],
      ["Samuel", "american", "warm", "narrative_story", "Warm and wise, unhurried."],
      ["Cornelius", "british", "rich", "narrative_story", "Rich and theatrical, made for prophecies."],
      ["Viktor", "russian", "deep", "characters_animation", "Deep and cold. He is not asking twice."],
      ["Mateo", "spanish", "clear", "conversational", "Clear and tender, a man who writes letters."],
    ],
  },
};

export const library: LibraryVoice[] = (["female", "male"] as const).flatMap((gender) =>
  (["young", "middle_aged", "old"] as const).flatMap((age) =>
    rows[gender][age].map(([name, accent, descriptive, use_case, description]) => ({
      voice_id: `library${name.normalize("NFD").replace(/[^A-Za-z]/g, "")}`,
      name,
      gender,
      age,
      accent,
      descriptive,
      use_case,
      description,
    })),
  ),
);

/** The voices that fit all filters; with words to search for, those that share most of them first. */
export function searchLibrary(query: URLSearchParams): LibraryVoice[] {
  const fits = (voice: LibraryVoice) =>
    [
      ["gender", voice.gender],
      ["age", voice.age],
      ["accent", voice.accent],
      ["descriptives", voice.descriptive],
      ["use_cases", voice.use_case],
    ].every(([name, value]) => {
      const wanted = query.getAll(name!);
      return wanted.length === 0 || wanted.includes(value!);
    });
  const words =
    query
      .get("search")
      ?.toLowerCase()
      .match(/\p{L}{3,}/gu) ?? [];
  const shared = (voice: LibraryVoice) => {
    const about = Object.values(voice).join(" ").toLowerCase();
    return words.filter((word) => about.includes(word)).length;
  };
  const found = library.filter(fits);
  if (!query.get("search")) return found;
  return found.filter((voice) => shared(voice) > 0).sort((one, other) => shared(other) - shared(one));
}
