import type { DirectorCastMember } from "../../common/direct/request.ts";
import { isOnDisk } from "../media/media-files.ts";
import { nameOf } from "./cast-into-look.ts";
import type { ReadyMember } from "./prepare-scene.ts";
import { acceptedLook } from "./scene-clothes.ts";
import type { SceneFacts } from "./scene-facts.ts";

/** A picture, and what the model is told to take from it. */
export interface LabelledPicture {
  file: string;
  label: string;
}

/** What shows an engine how a scene is to look, where it takes such pictures. */
export interface ReferencePool {
  cast: LabelledPicture[];
  place: LabelledPicture[];
  /** Of everything, the most important first. */
  all: LabelledPicture[];
}

/** As many pictures as the engine takes, and as many of them may show the cast. */
const most = { pictures: 9, cast: 5 };

export function referencePool(
  facts: SceneFacts,
  members: ReadyMember[],
  plate: string | null,
): ReferencePool {
  const { keyScenePath, sceneProps = [] } = facts.run.request;
  const cast = members.flatMap((member) => pictureOf(facts, member)).slice(0, most.cast);
  const place = labelled(plate, "Location — match the architecture, environment, and atmosphere exactly.");
  const all = [
    ...cast,
    ...stylePictures(facts),
    ...place,
    ...labelled(keyScenePath, "Production look baseline — match overall visual quality and style."),
    ...sceneProps.flatMap(({ imagePath, label }) =>
      labelled(imagePath, `Prop — ${label || "include in scene"}.`),
    ),
  ];
  return { cast, place, all: all.slice(0, most.pictures) };
}

function pictureOf(facts: SceneFacts, member: ReadyMember): LabelledPicture[] {
  const name = nameInScene(member);
  const look = acceptedLook(facts, member);
  return look
    ? labelled(look, `${name} — character appearance and wardrobe. Preserve exactly throughout.`)
    : labelled(member.picture, `${name} — character face and appearance. Preserve exactly throughout.`);
}

function nameInScene(member: DirectorCastMember): string {
  return member.characterName || nameOf(member) || "Character";
}

/** Those that the request names, else those of the film's look. */
function stylePictures({ run, look: { conversion } }: SceneFacts): LabelledPicture[] {
  const { projectSettings: named } = run.request;
  return ([1, 2, 3, 4] as const)
    .flatMap((n) => named?.[`styleRef${n}`] || conversion[`styleRef${n}Path`] || [])
    .flatMap((file, i) =>
      labelled(file, `Visual style reference ${i + 1} — match color grade, lighting, and cinematic look.`),
    );
}

function labelled(file: string | null | undefined, label: string): LabelledPicture[] {
  return isOnDisk(file) ? [{ file, label }] : [];
}
