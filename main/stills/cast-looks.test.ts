import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { collectStyledCastRefs, lookNameIn } from "./cast-looks.ts";

test("the cast is known by styled headshots and chosen pictures", () => {
  const studio = createTestStudio();
  const { films } = studio.folders;
  const project = path.join(films, "Harbour.qvtr");
  const [now, before] = [
    path.join(films, "Harbour/Style/actor-1/ink/headshot.png"),
    path.join(project, "actors/bo-li/production-looks/ink/headshot.png"),
  ];
  for (const file of [now, before]) {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, "");
  }
  const cast = [
    { characterName: "NORA", actorName: "Ann", actorId: "actor-1" },
    { characterName: "GHOST", actorName: "Ann", actorId: "actor-1", refDisabled: true },
    { characterName: "MAID", actorName: "Eve" },
    { characterName: "COOK", actorName: "Eve", refOverridePath: "/chosen.png" },
    { characterName: "Bo Li" },
    { characterName: "" },
  ];
  const { refs, missing } = collectStyledCastRefs(studio, cast, "ink", project);
  expect(refs.map((ref) => [ref.characterName, ref.elementIndex, ref.styledHeadshotPath])).toEqual([
    ["NORA", 1, now],
    ["COOK", 2, "/chosen.png"],
    ["Bo Li", 3, before],
  ]);
  expect(missing).toEqual([{ characterName: "MAID", actorName: "Eve" }]);
});

test("a cast that was painted where looks in other alphabets shared a folder serves its own look on", () => {
  const studio = createTestStudio();
  const { films } = studio.folders;
  const film = path.join(films, "Harbour.qvtr");
  const folder = path.join(films, "Harbour/Style/actor-1/custom-style");
  fs.mkdirSync(folder, { recursive: true });
  fs.writeFileSync(path.join(folder, "headshot.png"), "");
  const paintedIn = (style_description: string | null) =>
    fs.writeFileSync(path.join(folder, "metadata.json"), JSON.stringify({ style_description }));
  const rain = { directingStyle: "Нуар, дождь", personalStyle: "Нуар, дождь Slow." };
  const names = () => [rain, { directingStyle: "Тёплый" }].map((look) => lookNameIn(studio, film, look));

  paintedIn("Нуар, дождь Fast.");
  expect(names()).toEqual(["custom-style", "тёплый"]);
  paintedIn(null);
  expect(names()).toEqual(["нуар-дождь", "тёплый"]);
});
