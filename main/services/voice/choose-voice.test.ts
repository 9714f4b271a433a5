import fs from "node:fs";
import { afterAll, beforeEach, expect, test } from "vitest";
import { actingInfluences, vocalEnergies } from "../../../common/acting-influences.ts";
import { createTestStudio, type TestStudio } from "../../../test/fake-desktop.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { actorVoiceFolder } from "../../cast/actor-folders.ts";
import { matchVoiceFromChips, pickRandomVoice } from "./choose-voice.ts";
import { extractVoiceSearchParams } from "./search-filters.ts";
import { buildVoiceDesignDescription } from "./voice-description.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

let studio: TestStudio;
let folder: string;

beforeEach(() => {
  studio = createTestStudio({ env: { ...sandbox.settings } });
  folder = actorVoiceFolder(studio.folders, "ann");
});

const searches = async () => (await sandbox.requests("shared-voices")).map(({ query }) => query);

test.each([
  ["A middle-aged British man.", { gender: "male", age: "middle_aged", accent: "british" }],
  ["An African American woman", { gender: "female", accent: "african", search: "an african" }],
  ["A man and a woman", { gender: "female", search: "a and a" }],
  ["a man in his 30s who looks old", { gender: "male", age: "old", search: "a in his who looks" }],
  ["An elderly Scottish lady", { age: "old", accent: "scottish", search: "an elderly scottish lady" }],
  ["a bold 25-year-old from the 1950s", { search: "a bold 25-year- from the 1950s" }],
  ["mid-20s, deep drawl", { age: "young", accent: "us-southern", search: "mid-, deep drawl" }],
  ["", {}],
])("%o is searched by %o", (description, filters) => {
  expect(extractVoiceSearchParams(description)).toEqual({ category: "high_quality", ...filters });
});

test("traits become the words that a voice is designed from", () => {
  const [influence] = vocalEnergies.keys();
  const everything = {
    age: 43,
    gender: "Female",
    voiceQuality: "Raspy",
    accent: "Scottish",
    ethnicity: "East Asian",
    vibe: ["The Wise Mentor", "constructor"],
    distinctiveFeatures: ["Dimples", "Smirk", "Slow blink", "Wry grin"],
    influences: [influence!, "Somebody Else"],
  };
  expect(buildVoiceDesignDescription(everything)).toBe(
    "A middle-aged Female voice. with a raspy, textured quality. with a Scottish accent" +
      ". . Calm and authoritative, patient delivery. with a hint of smugness, with dry wit in the delivery" +
      ". Vocal energy inspired by: mumbled intensity",
  );
  expect(buildVoiceDesignDescription({ gender: "Male", voiceQuality: "Husky" })).toBe("that sounds husky");
  expect(buildVoiceDesignDescription({ age: 17, gender: "Male", ethnicity: "South Asian" })).toBe(
    "A young Male voice. , with South Asian intonation",
  );
  expect(buildVoiceDesignDescription({})).toBe("");
});

test("the influences are those the casting screens have room for, each under its own name", () => {
  expect(actingInfluences.map(({ influences }) => influences.length)).toEqual([5, 5, 6, 5, 5, 6]);
  const names = actingInfluences.flatMap(({ influences }) => influences.map(({ name }) => name));
  expect([new Set(names).size, vocalEnergies.size]).toEqual([32, 22]);
});

test("an actor gets the library voice that fits best, or one of their own", async () => {
  const wise = { gender: "Female", age: 70, accent: "Scottish", voiceQuality: "Raspy" };
  const found = await matchVoiceFromChips(studio, wise, folder);
  expect(found).toMatchObject({ voiceId: "libraryAgnes", name: "Agnes" });
  expect(found.description).toMatch(/^Raspy and sharp/);
  expect(fs.existsSync(found.samplePath)).toBe(true);
  expect((await searches()).at(-1)).toEqual({
    gender: "female",
    age: "old",
    search: "A older Female voice. with a raspy, textured quality. with a Scottish accent",
    category: "high_quality",
    page_size: "10",
  });

  await sandbox.reply("v1/shared-voices", { voices: [{ voice_id: "a" }, { voice_id: "b" }] });
  const designed = await matchVoiceFromChips(studio, { ...wise, gender: "female", age: undefined }, folder);
  expect((await searches()).at(-1)).not.toHaveProperty("gender");
  expect(designed).toMatchObject({
    name: `Actor_${studio.clock.now()}`,
    description: "with a raspy, textured quality. with a Scottish accent",
  });

  await sandbox.switch({ kind: "empty-result", endpoint: "v1/shared-voices" });
  await sandbox.switch({ kind: "empty-result", endpoint: "create-previews" });
  await expect(matchVoiceFromChips(studio, wise, folder)).rejects.toMatchObject({
    code: "NO_VOICE_FOUND",
    message: "Could not find or create a matching voice.",
  });
});

test("a random voice has the right gender and age, and the search widens before it gives up", async () => {
  await sandbox.switch({ kind: "empty-result", endpoint: "v1/shared-voices" });
  const picked = await pickRandomVoice(studio, "male", 35, folder);
  expect(["Walter", "Edmund", "Hank", "Kofi", "Étienne"]).toContain(picked.name);
  const [narrow, wide] = (await searches()).slice(-2);
  const wanted = { gender: "male", age: "middle_aged", category: "high_quality" };
  expect(narrow).toEqual({
    ...wanted,
    accent: expect.any(String),
    search: expect.any(String),
    page_size: "20",
  });
  expect(wide).toEqual({ ...wanted, page_size: "50" });

  await sandbox.switch({ kind: "empty-result", endpoint: "v1/shared-voices", times: 2 });
  await expect(pickRandomVoice(studio, undefined, undefined, folder)).rejects.toThrow(
    /^No voices found\. Check/,
  );
});
