import sharp from "sharp";
import type { Album, Contents } from "./album.ts";
import { type Line, withoutLines } from "./dialogue.ts";
import { diceOf } from "./dice.ts";
import { framesPerSecond, type Still } from "./film.ts";
import { dressed, isSamePerson, type Look, lookFrom } from "./looks.ts";
import { type Layer, layer, type Painting, paint } from "./painting.ts";
import { peopleIn, placeOf, readPrompt, rolesOf, wordsAbout } from "./prompts.ts";
import type { VideoOrder } from "./video.ts";
import { isWomansName } from "./womens-names.ts";

export interface Shot<Said extends Line = Line> {
  prompt: string;
  seconds: number;
  lines: Said[];
}

/** A still for each shot, wider than the frame, and what is in the last one. */
export async function paintShots(
  order: VideoOrder,
  shots: Shot[],
  height: number,
  album: Album,
): Promise<{ scenes: Still[]; contents: Contents }> {
  const { seed, elements = [], references = [] } = order;
  const width = 2 * Math.round(order.width * 0.57);
  const whole = shots.map((shot) => shot.prompt).join("\n");
  const known = await Promise.all(references.map((reference) => album.contentsOf(reference)));
  const roles = rolesOf(whole, readPrompt(whole), known);
  const cast = (await Promise.all(elements.map((element) => album.contentsOf(element)))).map(
    ({ people }) => people[0]!,
  );
  const firstFrame = order.firstFrame ?? references[roles.indexOf("opening")];
  const opening = firstFrame && (await album.contentsOf(firstFrame));
  // A headshot may open a scene, but the scene does not play in the photographer's studio.
  const openedIn = opening?.place === "studio" ? undefined : opening?.place;
  const place = known[roles.indexOf("place")]?.place ?? openedIn ?? placeOf(readPrompt(whole).subject, seed);
  const sent = known.flatMap(({ people }, i) => (roles[i] === "person" ? people.slice(0, 1) : []));

  const paintings = shots.map((shot, i): Painting => {
    const view = readPrompt(withoutLines(shot.prompt));
    const numbers = new Set([...shot.prompt.matchAll(/@Element(\d+)/gi)].map((match) => Number(match[1])));
    const cited = [...numbers].flatMap((number) => {
      const look = cast[number - 1];
      const before = opening?.people.find((person) => look && isSamePerson(person, look)) ?? look;
      return before ? dressed(before, wordsAbout(whole, "Element", number)) : [];
    });
    const people = [cited, sent, opening?.people ?? [], speakersOf(shot), peopleIn(view.subject, seed)];
    return {
      width,
      height,
      dice: diceOf(seed + i),
      place,
      people: view.framing === "place" ? [] : (people.find((group) => group.length > 0) ?? []),
      framing: view.framing,
      pose: view.pose,
    };
  });
  const turnsToOthers = paintings[0]!.people.some(
    (person) => !opening?.people.some((before) => isSamePerson(person, before)),
  );
  const stills = await Promise.all(
    paintings.map((painting, i) =>
      i === 0 && firstFrame && !turnsToOthers ? photograph(firstFrame, width, height) : paint(painting),
    ),
  );
  const scenes = shots.map((shot, i) => ({
    picture: stills[i]!,
    frames: Math.round(shot.seconds * framesPerSecond),
  }));
  /** Shows a picture for a second of a scene's time. */
  const secondOf = async (scene: Still, picture: Uint8Array): Promise<Still> => {
    const frames = Math.round(Math.min(framesPerSecond, scene.frames / 3));
    scene.frames -= frames;
    return { picture: await photograph(picture, width, height), frames };
  };
  if (firstFrame && turnsToOthers) scenes.unshift(await secondOf(scenes[0]!, firstFrame));
  if (order.lastFrame) scenes.push(await secondOf(scenes.at(-1)!, order.lastFrame));
  const { people } = paintings.at(-1)!;
  return { scenes, contents: { people, place } };
}

/** Without pictures of them, people look the way their names sound. What the shot says of clothes is meant for whoever
 *  speaks alone. */
function speakersOf({ lines, prompt }: Shot): Look[] {
  const names = new Set(lines.filter((line) => !line.voiceOver && line.speaker).map((line) => line.speaker));
  const looks = [...names].map((name) => lookFrom(isWomansName(name) ? "woman" : "man", name));
  return looks.length === 1 ? looks.map((look) => dressed(look, withoutLines(prompt))) : looks;
}

async function photograph(picture: Uint8Array, width: number, height: number): Promise<Layer> {
  return layer(sharp(picture).resize(width, height, { fit: "cover" }).removeAlpha());
}
