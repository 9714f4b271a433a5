import path from "node:path";
import { knownOf } from "../../common/cast/appearance.ts";
import type { ActorRecord, CastAssignment } from "../../common/cast.ts";
import {
  type OpeningFrame,
  type SceneContinuity,
  type SceneContinuityRecord,
  sceneKey,
  sceneNumberOf,
} from "../../common/continuity.ts";
import type { CharacterRecord, LocationRecord, SceneRecord } from "../../common/production.ts";
import {
  type KeyScene,
  type ProjectManifest,
  type ProjectSettings,
  projectNameOf,
} from "../../common/project.ts";
import { inScriptOrder, sceneName, sceneTitle, shownNumber } from "../../common/screenplay/scene-numbers.ts";
import type { TakeRecord } from "../../common/takes.ts";
import { counted } from "../../common/words.ts";
import { screenplayToPlainText } from "./indented-script.ts";
import { readJsonSafe, writeTextAtomic } from "./json-file.ts";
import { manifestFile, projectFiles } from "./project-files.ts";

const doubleRule = "═".repeat(60);
const singleRule = "─".repeat(60);

/** A report on where the film stands, for its makers and for the Assistant Director. Written into the film's
 *  folder as well. */
export function generateProjectBible(film: string): string {
  const facts = readFacts(film);
  const report = [
    ...titleBlock(facts),
    ...section("PROJECT", aboutProject(facts)),
    ...section("SCRIPT", aboutScript(facts)),
    ...section("SCENES", aboutScenes(facts)),
    ...section("PRODUCTION STYLE", aboutStyle(facts)),
    ...section("CAST", aboutCast(facts)),
    ...section("LOCATIONS", aboutLocations(facts)),
    ...section("ANCHOR FRAMES", aboutOpeningFrames(facts)),
    ...section("TAKES", aboutTakes(facts)),
    ...section("PENDING", whatIsLeft(facts)),
    ...["", doubleRule, `  End of Project State Bible — ${facts.name}`, doubleRule, ""],
  ].join("\n");
  try {
    writeTextAtomic(path.join(film, "project-bible.txt"), report);
  } catch (error) {
    console.error("[project-bible] Failed to save:", error);
  }
  return report;
}

type Facts = ReturnType<typeof readFacts>;

/** Older films and those made elsewhere carry more fields than the studio writes. */
type Manifest = ProjectManifest & { logline?: string; genre?: string; tone?: string };
type Style = ProjectSettings & {
  colorGrade?: string;
  lensPack?: string;
  lightingMood?: string;
  productionLook?: string;
};
type Scene = SceneRecord & { description?: string };
type Location = LocationRecord & { type?: string };

function readFacts(film: string) {
  const read = <Value>(file: string, fallback: Value) =>
    readJsonSafe<Value | null>(path.join(film, file), null) ?? fallback;
  const list = <Entry>(file: string) => {
    const entries = read<Entry[]>(file, []);
    return Array.isArray(entries) ? entries : [];
  };
  const manifest = read<Manifest>(manifestFile, {});
  const actors = [...list<ActorRecord>(projectFiles.castActors), ...list<ActorRecord>(projectFiles.actors)];
  const assignments = list<CastAssignment>(projectFiles.castAssignments);
  const continuity = read<SceneContinuity>(projectFiles.sceneContinuity, {});
  const takes = list<TakeRecord>(projectFiles.takes);
  return {
    film,
    name: projectNameOf(film),
    manifest,
    style: read<Style>(projectFiles.settings, {}),
    screenplay: read<unknown>(projectFiles.screenplay, null),
    keyScene: read<KeyScene | null>(projectFiles.keyScene, null),
    locations: list<Location>(projectFiles.locations),
    continuity,
    takes,
    scenes: list<Scene>(projectFiles.scenes).map((scene) => {
      const record = continuity[sceneKey(scene.number)] ?? continuity[scene.heading];
      return {
        ...scene,
        isLocked: Boolean(record?.locked),
        frames: openingFrames(record).length,
        takes: takes.filter(({ sceneNumber }) => sceneNumber === scene.number).length,
      };
    }),
    characters: list<CharacterRecord>(projectFiles.characters).map((character) => {
      const name = character.name?.toLowerCase();
      const role = assignments.find(({ characterName }) => characterName?.toLowerCase() === name);
      const actor = role?.actorId ? actors.find(({ id }) => id === role.actorId) : undefined;
      return { name: character.name || "Unknown", description: character.description, actor };
    }),
  };
}

function titleBlock({ name }: Facts): string[] {
  const now = new Date();
  const time = now.toLocaleTimeString("en-US", { hour: "2-digit", minute: "2-digit" });
  return [
    doubleRule,
    "  PROJECT STATE BIBLE",
    `  ${name}`,
    `  Generated: ${longDate(now)} at ${time}`,
    doubleRule,
  ];
}

function aboutProject({ film, name, manifest }: Facts): string[] {
  return [
    line("Title", name),
    ...whenSet("Logline", manifest.logline),
    ...whenSet("Genre", manifest.genre),
    ...whenSet("Tone", manifest.tone),
    ...whenSet("Created", manifest.createdAt && longDate(new Date(manifest.createdAt))),
    line("Project Path", film),
  ];
}

function aboutScript({ scenes, characters, locations, takes, keyScene, screenplay }: Facts): string[] {
  const pages = Math.max(1, Math.ceil(scenes.length / 2.5));
  const text = screenplay
    ? screenplayToPlainText(screenplay) || "(Script is empty)"
    : "(No screenplay found)";
  const dots = `  ${"·".repeat(58)}`;
  return [
    line("Scenes", scenes.length),
    line("Locked", `${scenes.filter(({ isLocked }) => isLocked).length} / ${scenes.length}`),
    line("Estimated Pages", `~${pages}`),
    line("Estimated Runtime", `~${pages} min`),
    line("Characters", characters.length),
    line("Locations", locations.length),
    line("Total Takes", takes.length),
    ...whenSet("Key Scene", keyScene && sceneTitle(scenes, keyScene.sceneNumber, keyScene.heading)),
    ...["", "  Full Script:", dots, ...text.split("\n").map((scriptLine) => `  ${scriptLine}`), dots],
  ];
}

function aboutScenes({ scenes }: Facts): string[] {
  if (!scenes.length) return ["  No scenes found in this project."];
  return scenes.flatMap(({ heading, description, isLocked, frames, takes }, index) => [
    [
      `  Scene ${String(index + 1).padStart(3)} ${isLocked ? "[LOCKED]" : "[open]"} — ${heading || "Untitled"}`,
      ...(frames ? [counted(frames, "anchor frame")] : []),
      ...(takes ? [counted(takes, "take")] : []),
    ].join(" | "),
    ...described(description, 13, 70),
  ]);
}

function aboutStyle({ style }: Facts): string[] {
  const width = 16;
  return [
    line("Directing Style", style.directingStyle || "Not set", width),
    line("Color Grade", style.colorGrade || "Not set", width),
    line("Lens Pack", style.lensPack || "Not set", width),
    line("Lighting Mood", style.lightingMood || "Not set", width),
    line("Content Mode", style.contentMode || "live-action", width),
    ...whenSet("Animation Style", style.animationStyleId, width),
    ...whenSet("Custom Style", style.customAnimationStyle, width),
    ...whenSet("Production Look", style.productionLook, width),
  ];
}

function aboutCast({ characters }: Facts): string[] {
  if (!characters.length) return ["  No characters defined yet."];
  return characters.flatMap(({ name, description, actor }) => {
    const known = actor && knownOf(actor);
    const age = known?.age ? `, ${known.age}` : "";
    const gender = actor?.gender ? ` ${actor.gender}` : "";
    const casting = actor ? `${actor.name || `Actor #${actor.id}`}${age}${gender}` : "UNCAST";
    return [`  ${name.padEnd(20)} → ${casting}`, ...described(description, 25, 70)];
  });
}

function aboutLocations({ locations }: Facts): string[] {
  if (!locations.length) return ["  No locations defined yet."];
  return locations.flatMap(({ name, type = "", description }) => {
    const place = (name || "Unnamed").split(/\s[—-]\s/)[0]!.trim();
    return [`  ${place.padEnd(25)} ${type}`, ...described(description, 28, 65)];
  });
}

function aboutOpeningFrames({ continuity, scenes }: Facts): string[] {
  const framed = Object.entries(continuity).flatMap(([key, record]) => {
    const number = sceneNumberOf(key);
    const isPlace = number !== null && number > 0;
    const shown = isPlace ? shownNumber(scenes, number) : null;
    // Nobody asks any more for a scene that was cut.
    if ((isPlace && shown === null) || openingFrames(record).length === 0) return [];
    return [{ name: shown === null ? key : sceneKey(shown), record }];
  });
  if (!framed.length) return ["  No anchor frames captured yet."];
  return framed.flatMap(({ name, record }) => [
    `  ${name.padEnd(20)} ${counted(openingFrames(record).length, "frame")} | Active: ${record.activeAnchorFrameId || "none"}`,
    ...described(record.locationDescription, 23, 60),
  ]);
}

const ratings: Record<string, { rank: number; mark: string }> = {
  green: { rank: 3, mark: "★ GREEN" },
  yellow: { rank: 2, mark: "◐ YELLOW" },
  red: { rank: 1, mark: "✗ RED" },
};
const unrated = { rank: 0, mark: "— unrated" };

function aboutTakes({ takes, scenes }: Facts): string[] {
  if (!takes.length) return ["  No takes shot yet."];
  const byScene = Map.groupBy(takes, ({ sceneNumber }) => sceneNumber ?? 0);
  const inOrder = inScriptOrder(scenes);
  return [...byScene]
    .sort(([one], [other]) => inOrder(one, other))
    .flatMap(([number, shot]) => {
      const rated = shot.map(({ metadata }) => ratings[metadata?.rating] ?? unrated);
      const best = rated.reduce((best, rating) => (rating.rank > best.rank ? rating : best));
      const shown = number <= 0 ? number : shownNumber(scenes, number);
      const heading = scenes.find((scene) => scene.number === number)?.heading;
      return [
        `  Scene ${String(shown ?? "—").padStart(3)} | ${counted(shot.length, "take")} | Best: ${best.mark}`,
        " ".repeat(11) + (heading || sceneName(scenes, number, shot[0]?.metadata?.sceneHeading)),
      ];
    });
}

function whatIsLeft({ characters, scenes, style }: Facts): string[] {
  const uncast = characters.filter(({ actor }) => !actor).map(({ name }) => name);
  const open = scenes.filter(({ isLocked }) => !isLocked).length;
  const unshot = scenes.filter(({ takes }) => !takes).length;
  const unframed = scenes.filter(({ frames }) => !frames).length;
  const tasks = [
    uncast.length && `  CAST   — ${counted(uncast.length, "character")} uncast: ${uncast.join(", ")}`,
    open && `  LOCK   — ${counted(open, "scene")} not yet locked`,
    unshot && `  SHOOT  — ${counted(unshot, "scene")} not yet shot`,
    unframed && `  ANCHOR — ${counted(unframed, "scene")} need anchor frames`,
    !style.directingStyle && "  STYLE  — Directing style not set",
    !style.colorGrade && "  STYLE  — Color grade not set",
  ].filter((task) => typeof task === "string");
  return tasks.length ? tasks : ["  All tasks complete! Ready to wrap."];
}

function section(name: string, lines: string[]): string[] {
  return ["", singleRule, `  ${name}`, singleRule, "", ...lines];
}

function line(label: string, value: string | number, width = 13): string {
  return `  ${label.padEnd(width)}: ${value}`;
}

function whenSet(label: string, value: string | null | undefined, width?: number): string[] {
  return value ? [line(label, value, width)] : [];
}

function described(description: string | undefined, indent: number, length: number): string[] {
  if (!description) return [];
  const text = description.length > length ? `${description.slice(0, length)}…` : description;
  return [" ".repeat(indent) + text];
}

/** Frames of a storyboard can stand among a scene's opening frames and are none. */
function openingFrames(record: SceneContinuityRecord | undefined): OpeningFrame[] {
  return (record?.anchorFrames ?? []).filter(
    ({ id, imagePath }) => !/storyboard/i.test(`${id} ${imagePath}`),
  );
}

function longDate(date: Date): string {
  return date.toLocaleDateString("en-US", { year: "numeric", month: "long", day: "numeric" });
}
