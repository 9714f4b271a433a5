import fs from "node:fs";
import path from "node:path";
import { afterAll, expect, test } from "vitest";
import { createTestStudio } from "../../../test/fake-desktop.ts";
import { startSandbox } from "../../../test/sandbox.ts";
import { getVideoDuration } from "../../media/measure.ts";
import { generateDialogueAudio } from "./dialogue-audio.ts";
import { groupDialogueByCharacter, parseDialogue } from "./dialogue-lines.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);

test("a scene's text gives its spoken lines and nothing else", () => {
  const scene = `INT. KITCHEN - NIGHT
    Rain on the window.
    NORA
    Close the door.
    (quietly)
    [ACTION: She waits. A dog BARKS.]
    [TRANSITION: CUT TO:]
    He is here.

    int. hall - night
    Who is there?
    MR. O'HARA-2
    (V.O.) [NARRATION — audio only, no on-screen speaker needed]
    Only me.
    RUN NOW.
    NORA (V.O.)
    THUNDER
    Boom.`;
  expect(
    parseDialogue(scene).map((line) => `${line.orderIndex} ${line.characterName}: ${line.text}`),
  ).toEqual([
    "0 NORA: Close the door.",
    "1 NORA: He is here.",
    "2 NORA: Who is there?",
    "3 MR. O'HARA-2: Only me.",
    "4 MR. O'HARA-2: RUN NOW.",
    "5 MR. O'HARA-2: NORA (V.O.)",
    "6 THUNDER: Boom.",
  ]);
  expect(parseDialogue("A cat. It sleeps.")).toEqual([]);
  const speakers = ["JOSÉ", "MÜLLER", "АННА", "Ω-7", "O’BRIEN"];
  const said = parseDialogue(speakers.map((name) => `${name}\nYes.`).join("\n"));
  expect(said.map(({ characterName }) => characterName)).toEqual(speakers);
});

const line = (characterName: string, orderIndex: number, text = `This is line ${orderIndex}.`) => ({
  characterName,
  text,
  orderIndex,
});
const voices = new Map([
  ["NORA O'HARA-BELL", "libraryHarriet"],
  ["TOM", "libraryWalter"],
]);

test("the lines are spoken in script order, five at a time, each in its character's voice", async () => {
  const studio = createTestStudio({ env: { ...sandbox.settings } });
  const folder = path.join(studio.folders.home, "take");
  const script = [0, 1, 2, 3, 4, 5, 6].map((place) => line(place % 2 ? "TOM" : "NORA O'HARA-BELL", place));
  const groups = groupDialogueByCharacter([...script, line("TOM", 7, " "), line("GHOST", 8)], voices);
  expect(groups.map(({ characterName, voiceId, lines }) => [characterName, voiceId, lines.length])).toEqual([
    ["NORA O'HARA-BELL", "libraryHarriet", 4],
    ["TOM", "libraryWalter", 4],
    ["GHOST", undefined, 1],
  ]);

  const result = await generateDialogueAudio(studio, groups, folder);

  const now = studio.clock.now();
  expect(result).toMatchObject({
    success: true,
    mixedAudioPath: path.join(folder, `dialogue_mixed_${now}.m4a`),
  });
  const files = fs.readdirSync(folder).filter((name) => name.startsWith("line"));
  expect(files.slice(0, 2)).toEqual([`line_000_NORA_OHARABELL_${now}.mp3`, `line_001_TOM_${now}.mp3`]);
  expect(result.perCharacterPaths.TOM_1).toBe(path.join(folder, files[1]!));
  const lengths = await Promise.all(files.map((name) => getVideoDuration(path.join(folder, name))));
  const sum = lengths.reduce((total, length) => total + length, 0);
  expect(await getVideoDuration(result.mixedAudioPath)).toBeCloseTo(sum, 0);

  const spoken = (await sandbox.requests("text-to-speech")).map(({ path, body }) => [
    path.split("/").at(-1),
    (body as { text: string }).text,
  ]);
  expect(spoken.slice(0, 5).sort()).toEqual(
    script
      .slice(0, 5)
      .map(({ characterName, text }) => [voices.get(characterName), text])
      .sort(),
  );
  expect(spoken).toHaveLength(7);
});

test("one line that cannot be spoken fails the track, and so does a scene without voices", async () => {
  const studio = createTestStudio({ env: { ...sandbox.settings } });
  const folder = path.join(studio.folders.home, "take");
  await sandbox.switch({ kind: "fail", endpoint: "text-to-speech/libraryWalter", status: 429, times: 6 });
  const lines = [0, 1, 2, 3, 4, 5].map((place) => line(place === 2 ? "TOM" : "NORA O'HARA-BELL", place));
  const failed = await generateDialogueAudio(studio, groupDialogueByCharacter(lines, voices), folder);
  expect(failed).toMatchObject({
    success: false,
    mixedAudioPath: "",
    error: expect.stringMatching(/^Voice gen/),
  });
  // What was spoken is known, so that it can be cleaned up, and the next batch was never paid for.
  expect(
    Object.values(failed.perCharacterPaths)
      .map((file) => path.basename(file))
      .sort(),
  ).toEqual(fs.readdirSync(folder).sort());
  expect(fs.readdirSync(folder)).toHaveLength(4);

  const another = new Map([...voices, ["TOM", "ofAnotherAccount"]]);
  const gone = await generateDialogueAudio(studio, groupDialogueByCharacter(lines, another), folder);
  expect(gone.error).toBe(
    "ElevenLabs doesn't have the voice of TOM any more. Choose another one in the Cast panel.",
  );

  const silent = await generateDialogueAudio(studio, groupDialogueByCharacter(lines, new Map()), folder);
  expect(silent).toMatchObject({ success: false, error: "No dialogue lines with voice IDs found" });
});
