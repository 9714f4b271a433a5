import fs from "node:fs";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { takeHandlers } from "./take-handlers.ts";

async function report(documents: Record<string, unknown>): Promise<string> {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 19, 20), toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const studio = createTestStudio();
  const film = path.join(studio.folders.home, "Night Shoot.qvtr");
  for (const [file, document] of Object.entries(documents)) {
    fs.mkdirSync(path.dirname(path.join(film, file)), { recursive: true });
    fs.writeFileSync(path.join(film, file), JSON.stringify(document));
  }
  studio.project.path = film;
  const answer = await takeHandlers(studio)["project:generate-bible"](undefined, studio.page());
  if (!answer.success) throw new Error(answer.error);
  expect(fs.readFileSync(path.join(film, "project-bible.txt"), "utf8")).toBe(answer.bibleText);
  return answer.bibleText.replace(film, "<film>");
}

const long = "x".repeat(80);
const block = (type: string, text: string) => ({ type, content: [{ type: "text", text }] });
const take = (sceneNumber: number, rating?: string, sceneHeading?: string) => ({
  sceneNumber,
  metadata: { rating, sceneHeading },
});

test("the report lines up column by column", async () => {
  const text = await report({
    "project.json": { name: "Night Shoot", createdAt: "2026-03-14T12:00:00.000Z", logline: "A long night." },
    "styles.json": { directingStyle: "Quiet", animationStyleId: "clay" },
    "script/screenplay.json": {
      type: "doc",
      content: [
        block("scene_heading", "Int. Kitchen - Night"),
        block("action", "Rain."),
        { type: "action" },
        block("character", "Mira"),
        block("parenthetical", "(softly)"),
        block("dialogue", "Stay."),
        block("transition", "Cut to:"),
      ],
    },
    "script/scenes.json": [
      { number: 12, heading: "INT. KITCHEN - NIGHT", description: long },
      { number: 1, heading: "EXT. DOCK - DAY" },
      { number: 2 },
    ],
    "characters/characters.json": [
      { name: "Mira", description: long },
      { name: "THE OLD MAN" },
      { name: "JO" },
    ],
    "actors/cast-actors.json": [{ id: "ada", name: "Ada Berg", age: 34, gender: "female" }],
    "actors/actors.json": [{ id: "old", name: "", age: 30, isAgeOpen: true }],
    "actors/cast-assignments.json": [
      { characterName: "MIRA", actorId: "ada" },
      { characterName: "THE OLD MAN", actorId: "old" },
      { characterName: "JO", actorId: "gone" },
    ],
    "locations/locations.json": [
      { name: "KITCHEN — NIGHT", type: "INT", description: long },
      { name: "DOCK-SIDE", type: "EXT" },
    ],
    "takes/takes.json": [
      take(12, "yellow"),
      take(3, "red", "INT. TRAIN - DAY"),
      take(12, "green"),
      take(1),
      take(12, "red"),
    ],
    "director/scene-continuity.json": {
      "scene-12": {
        locked: true,
        anchorFrames: [{ id: "1" }, { id: "2", imagePath: "/a/Storyboards/2.png" }],
        activeAnchorFrameId: "1",
        locationDescription: long,
      },
      "scene-1": { anchorFrames: [{ id: "3" }, { id: "4" }] },
      "scene-3": { anchorFrames: [{ id: "5" }] },
    },
    "director/key-scene.json": { sceneNumber: 12, heading: "INT. KITCHEN - NIGHT" },
  });
  expect(text).toBe(fs.readFileSync(path.join(import.meta.dirname, "project-bible.expected.txt"), "utf8"));
});

test("a film that has just begun is reported as such", async () => {
  const text = await report({ "project.json": {}, "actors/cast-assignments.json": "damaged" });
  for (const line of [
    "  Night Shoot",
    "  Estimated Pages: ~1",
    "  (No screenplay found)",
    "  No scenes found in this project.",
    "  Content Mode    : live-action",
    "  No characters defined yet.",
    "  No locations defined yet.",
    "  No anchor frames captured yet.",
    "  No takes shot yet.",
  ]) {
    expect(text.split("\n")).toContain(line);
  }
  expect(text).toContain("\n\n  STYLE  — Directing style not set\n  STYLE  — Color grade not set\n\n══");
});
