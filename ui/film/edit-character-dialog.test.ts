import { expect, test } from "vitest";
import { assumedAgeAndBuild, knownOf } from "../../common/cast/appearance.ts";
import { patched } from "../../common/records.ts";
import type { Actor } from "../stores/cast.ts";
import { changesOf, entriesOf } from "./edit-character-dialog.tsx";

test("vitals can be emptied, but for name, age and gender", () => {
  const actor: Actor = { id: "a", name: "Ada", age: 0, gender: "female", build: "Slim", description: "Old." };
  const entries = entriesOf(actor);
  expect(entries).toMatchObject({ name: "Ada", age: "", hairColor: "" });
  expect(changesOf(entries, actor)).toMatchObject({ name: "Ada", age: 0, gender: "female", build: "Slim" });
  const emptied = Object.fromEntries(Object.keys(entries).map((field) => [field, ""])) as typeof entries;
  expect(changesOf(emptied, { ...actor, age: 40 })).toMatchObject({
    name: "Ada",
    age: 40,
    gender: "female",
    build: "",
    description: "",
  });
  // The face has told it since the dialog was opened.
  expect(changesOf({ build: "Lean" }, { ...actor, gender: "male" })).toMatchObject({
    gender: "male",
    build: "Lean",
  });
  expect(changesOf({ ...entries, age: "34", name: " Ida " }, actor)).toMatchObject({ name: "Ida", age: 34 });
});

test("what nobody has written is an empty field, until somebody writes it", () => {
  const actor: Actor = { id: "a", name: "Ada", ...assumedAgeAndBuild };
  expect(entriesOf(actor)).toMatchObject({ age: "", build: "" });
  const saved = (typed: Parameters<typeof changesOf>[0]) => knownOf(patched(actor, changesOf(typed, actor)));
  expect(saved({ name: "Ida" })).not.toHaveProperty("age");
  expect(saved({ name: "Ida" })).not.toHaveProperty("build");
  expect(saved({ age: "30", build: "Average" })).toMatchObject({ age: 30, build: "Average" });
});
