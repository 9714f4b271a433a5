import type { SceneContinuity } from "../common/continuity.ts";
import type { ProjectRecord } from "../common/project.ts";
import type { ScreenplayBlock } from "../common/screenplay/document.ts";
import type { TakeRecord } from "../common/takes.ts";

const line = "She turns the letter over, reads the first line again and lets the tide take it. ";
const time = "2026-03-14T15:09:26.535Z";
/** On the computer where the film was made: every file of this folder is looked for elsewhere. */
const makersMedia = "/home/maker/Documents/Quillo Kestrane/Film";

/** A film as long as a feature, as the window sends it to be saved. Its first scene was written last: only there does
 *  it show when somebody takes a scene's own number for its place. */
export function featureFilm({ scenes = 120, takes = 2000, media = makersMedia } = {}): ProjectRecord {
  const numbers = Array.from({ length: scenes }, (_, index) => index || scenes);
  const heading = (scene: number) => `INT. LIGHTHOUSE, ROOM ${scene} - NIGHT`;
  return {
    settings: { filmStock: "Kodak Vision3 500T", directingStyle: "restrained", aspectRatio: "2.39:1" },
    screenplay: { type: "doc", content: numbers.flatMap((scene) => blocksOf(scene, heading(scene))) },
    characters: ["MARA", "JON", "THE KEEPER"].map((name) => ({
      id: `character-${name}`,
      name,
      scenes: numbers,
      sceneWardrobes: numbers.map((scene) => ({ id: `w${scene}`, sceneNumber: scene, description: line })),
      createdAt: time,
      updatedAt: time,
    })),
    actors: [],
    castActors: ["a", "b", "c"].map((id) => ({
      id,
      name: id,
      description: line,
      headshotPath: `/${id}.png`,
    })),
    castAssignments: [{ characterName: "MARA", actorId: "a", callbackActorIds: ["b"] }],
    castAuditions: [],
    locations: [],
    takes: Array.from({ length: takes }, (_, index) => takeOf(media, (index % scenes) + 1, index)),
    scenes: numbers.map((number) => ({
      number,
      heading: heading(number),
      location: `LIGHTHOUSE, ROOM ${number}`,
      intExt: "INT",
      timeOfDay: "NIGHT",
      position: (number % scenes) * 1000,
      characterIds: ["character-MARA", "character-JON"],
    })),
    shots: [],
    keyScene: null,
    lookbookFrames: {},
    sceneContinuity: Object.fromEntries(
      numbers.map((scene) => [`scene-${scene}`, continuityOf(media, scene)]),
    ),
    cut: null,
    worldBuilder: null,
  };
}

/** A page. */
function blocksOf(scene: number, heading: string): ScreenplayBlock[] {
  const block = (type: ScreenplayBlock["type"], text: string): ScreenplayBlock => ({
    type,
    content: [{ type: "text", text }],
  });
  const exchange = [block("action", line.repeat(3)), block("character", "MARA"), block("dialogue", line)];
  const first = { ...block("scene_heading", heading), attrs: { sceneNumber: null, scene } };
  return [first, ...Array.from({ length: 5 }, () => exchange).flat()];
}

function takeOf(media: string, sceneNumber: number, index: number): TakeRecord {
  const takeNumber = Math.floor(index / 120) + 1;
  return {
    id: `take_${1_767_225_600_000 + index}_k3j9x0a2b`,
    sceneNumber,
    segmentNumber: 1,
    takeNumber,
    createdAt: time,
    metadata: {
      sceneNumber,
      sceneHeading: `INT. LIGHTHOUSE, ROOM ${sceneNumber} - NIGHT`,
      segmentNumber: 1,
      takeNumber,
      createdAt: time,
      duration: 12.4,
      rating: "unrated",
      filePath: `${media}/Takes/scene-${sceneNumber}/take_${index}.mp4`,
      filmStock: "Kodak Vision3 500T",
      aspectRatio: "2.39:1",
      perShotPrompts: [
        { shot: 1, prompt: line.repeat(3) },
        { shot: 2, prompt: line.repeat(3) },
      ],
      cost: 3.2,
    },
  };
}

function continuityOf(media: string, scene: number): SceneContinuity[string] {
  const storyboard = {
    frames: Array.from({ length: 8 }, (_, index) => ({
      index,
      imagePath: `${media}/Storyboards/scene-${scene}/1/frame-${index}.jpg`,
      scriptBeat: line,
      description: line.repeat(2),
    })),
    chunkCount: 8,
    planCached: true,
    generatedAt: time,
    notes: "",
    skipForPipeline: false,
  };
  return {
    locked: false,
    lockedAt: null,
    locationDescription: line.repeat(4),
    locationImagePath: `${media}/Locations/scene-${scene}/reference-1.jpg`,
    characters: {
      a: { wardrobeDescription: line, bodyShot: `${media}/Wardrobe/a.png` },
      b: { wardrobeDescription: line },
    },
    anchorFrames: ["1", "2"].map((id) => ({
      id,
      imagePath: `${media}/OpeningFrames/scene-${scene}/anchor_${id}.png`,
      generatedAt: time,
      storyboards: [storyboard],
      activeStoryboardIndex: 0,
    })),
    activeAnchorFrameId: "2",
  };
}
