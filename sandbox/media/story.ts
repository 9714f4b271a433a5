import type { Album, Contents } from "./album.ts";
import type { Line } from "./dialogue.ts";
import { dressed, inTheirOwn, isSamePerson, type Look, lookFrom } from "./looks.ts";
import type { Scenery } from "./painting.ts";
import { peopleIn, placeOf, readPrompt, rolesOf, wordsAbout } from "./prompts.ts";
import type { VideoOrder } from "./video.ts";
import { isWomansName } from "./womens-names.ts";

export interface Shot {
  prompt: string;
  seconds: number;
  lines: Line[];
}

/** Whom and what a video is about, as far as its words and its pictures tell. */
export interface Story {
  /** From left to right: two of them look at each other in every shot. */
  people: Look[];
  place: Scenery;
  /** Those whom the shot names as `@Element1`, `@Element2`… */
  namedIn(shot: Shot): Look[];
  /** Nobody, for a voice over the picture. */
  speakerOf(line: Line): Look | undefined;
  /** The picture that the video starts from, and what is in it. */
  opening?: { picture: Uint8Array } & Contents;
}

export async function readStory(order: VideoOrder, shots: Shot[], album: Album): Promise<Story> {
  const { seed, elements = [], references = [] } = order;
  const whole = shots.map((shot) => shot.prompt).join("\n");
  const view = readPrompt(whole);
  const known = await Promise.all(references.map((reference) => album.contentsOf(reference)));
  const roles = rolesOf(whole, view, known);
  const picture = order.firstFrame ?? references[roles.indexOf("opening")];
  const opening = picture && { picture, ...(await album.contentsOf(picture)) };
  const before = opening?.people ?? [];

  const faces = await Promise.all(elements.map((element) => album.contentsOf(element)));
  const cast = inTheirOwn(
    faces.map(({ people: [look] }, i) => {
      const dressedBefore = before.find((person) => look && isSamePerson(person, look)) ?? look;
      return dressedBefore && dressed(dressedBefore, wordsAbout(whole, "Element", i + 1));
    }),
  );
  const sent = known.flatMap(({ people }, i) => (roles[i] === "person" ? people.slice(0, 1) : []));
  const groups = [
    cast.filter((look) => look !== undefined),
    inTheirOwn(sent),
    before,
    speakersIn(shots),
    peopleIn(view.subject, seed),
  ];
  const people = groups.find((group) => group.length > 0) ?? [];

  const namedIn = ({ prompt }: Shot) =>
    cast.flatMap((look, i) => (look && new RegExp(`@Element${i + 1}\\b`, "i").test(prompt) ? look : []));
  // A headshot may open a scene, but the scene does not play in the photographer's studio.
  const openedIn = opening?.place === "studio" ? undefined : opening?.place;
  return {
    people,
    place: known[roles.indexOf("place")]?.place ?? openedIn ?? placeOf(view.subject, seed),
    namedIn,
    speakerOf: voicesOf(people, cast, shots, namedIn),
    opening,
  };
}

/** Prompts call people by number and their lines by name. Who speaks alone in a shot about one person is that person;
 *  otherwise the name tells a woman from a man, and the rest speak in the order in which they stand. */
function voicesOf(
  people: Look[],
  cast: (Look | undefined)[],
  shots: Shot[],
  namedIn: Story["namedIn"],
): Story["speakerOf"] {
  const voices = new Map<string, Look | undefined>();
  for (const shot of shots) {
    const named = namedIn(shot);
    const speakers = new Set(shot.lines.map((line) => line.speaker));
    if (named.length === 1 && speakers.size === 1) voices.set([...speakers][0]!, named[0]);
  }
  const free = () => people.filter((person) => ![...voices.values()].includes(person));
  for (const { speaker, voiceOver } of shots.flatMap((shot) => shot.lines)) {
    if (voiceOver || voices.has(speaker)) continue;
    const tagged = cast[Number(speaker.match(/^@ELEMENT(\d+)/)?.[1]) - 1];
    const alike = free().filter((person) => person.female === isWomansName(speaker));
    voices.set(speaker, tagged ?? alike[0] ?? free()[0]);
  }
  return ({ speaker, voiceOver }) => (voiceOver ? undefined : voices.get(speaker));
}

/** Without pictures of them, people look the way their names sound. What is said of clothes is meant for whoever speaks
 *  alone. */
function speakersIn(shots: Shot[]): Look[] {
  const lines = shots.flatMap((shot) => shot.lines).filter((line) => !line.voiceOver && line.speaker);
  const names = [...new Set(lines.map((line) => line.speaker))];
  const looks = names.map((name) => lookFrom(isWomansName(name) ? "woman" : "man", name));
  if (looks.length === 1) return looks.map((look) => dressed(look, shots[0]!.prompt));
  return inTheirOwn(looks);
}
