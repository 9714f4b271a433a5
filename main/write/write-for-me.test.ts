import { afterAll, describe, expect, it } from "vitest";
import type { WriteForMeRequest } from "../../bridge/contracts/write.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { printedLines } from "../../test/printed.ts";
import { startSandbox } from "../../test/sandbox.ts";
import { writeHandlers } from "./handlers.ts";
import { parseScreenplayLines } from "./screenplay-lines.ts";
import { mostLines } from "./write-for-me.ts";

const sandbox = await startSandbox();
afterAll(sandbox.stop);
const accessToken = await sandbox.userToken();
const logged = printedLines();

/** Gives the answer, and what the backend was sent for it. */
async function write(request: object, env: Record<string, string> = { ...sandbox.settings }) {
  const before = (await sandbox.requests("write-screenplay")).length;
  const studio = createTestStudio({ env });
  const write = writeHandlers(studio)["screenplay:write-for-me"];
  const answer = await write({ accessToken, ...request } as WriteForMeRequest);
  const sent = (await sandbox.requests("write-screenplay")).slice(before).map((call) => call.body);
  return { answer, sent };
}

it("has a scene written from an idea, and the script gone on with", async () => {
  const fresh = await write({ idea: "Ada waits at the harbour", targetSeconds: 500, format: "Animation" });
  expect(fresh.answer).toMatchObject({ success: true, model: "claude-sonnet-4-6" });
  expect(fresh.answer).toHaveProperty("lines.0.type", "scene-heading");
  expect(fresh.sent).toEqual([
    { idea: "Ada waits at the harbour", targetSeconds: 500, format: "live-action", retry: false },
  ]);
  expect(logged.at(-1)).toMatch(/^\[write-for-me\] ok .* mode=fresh tokens=\d+in\/\d+out$/);

  const script = "INT. BAR - NIGHT\n\nADA\nStay.";
  const next = await write({
    precedingScript: script,
    idea: 7,
    targetSeconds: Number.NaN,
    format: "animation",
  });
  expect(next.answer.success).toBe(true);
  expect(next.sent).toEqual([{ precedingScript: script, format: "animation", retry: false }]);
  expect(logged.at(-1)).toContain("mode=continue");
});

describe("when something is wrong", () => {
  const scene = [{ type: "action", text: "Rain." }];

  it("asks exactly once more for an answer that is no script", async () => {
    for (const useless of ["[]", "Sorry, no.", '[{"type": "action", "text": " "}]']) {
      await sandbox.reply("write-screenplay", useless);
      await sandbox.reply("write-screenplay", JSON.stringify(scene));
      const { answer, sent } = await write({ idea: "Rain" });
      expect(answer).toMatchObject({ success: true, lines: scene });
      expect(sent).toMatchObject([{ retry: false }, { retry: true }]);
    }
    await sandbox.switch({ kind: "empty-result", endpoint: "write-screenplay" });
    await sandbox.reply("write-screenplay", "[]");
    await sandbox.reply("write-screenplay", "Sorry, no.");
    const { answer, sent } = await write({ idea: "Rain" });
    expect(answer).toEqual({
      success: false,
      error: expect.stringMatching(/^response is not valid JSON\. .*try again/),
    });
    expect(sent).toHaveLength(2);
  });

  it("tells a refusal in the backend's words, and asks no second time", async () => {
    await sandbox.switch({
      kind: "fail",
      endpoint: "write-screenplay",
      status: 402,
      body: { error: "Out of credits" },
    });
    const refused = await write({ idea: "Rain" });
    expect(refused.answer).toEqual({ success: false, error: "Out of credits" });
    expect(refused.sent).toHaveLength(1);
    for (const status of [500, 200]) {
      await sandbox.switch({ kind: "fail", endpoint: "write-screenplay", status, body: "<html>" });
      expect((await write({ idea: "Rain" })).answer).toEqual({
        success: false,
        error: `write-screenplay ${status}: the writer can't answer right now. Try again in a few minutes.`,
      });
    }
  });

  it("sends nothing for somebody who is not signed in, and never tells a token", async () => {
    const { answer, sent } = await write({ idea: "Rain", accessToken: 5 });
    expect(answer).toEqual({
      success: false,
      error: 'You must be signed in to use "Write it for me".',
    });
    expect(sent).toEqual([]);
    const broken = await write({ idea: "Rain", accessToken: "my\nsecret" });
    const offline = await write({ idea: "Rain" }, { BACKEND_URL: "http://127.0.0.1:9" });
    for (const { answer } of [broken, offline]) {
      const error = "There is no connection to the writer. Check your internet connection.";
      expect(answer).toEqual({ success: false, error });
    }
    expect(logged.join()).not.toContain("secret");
  });
});

it("reads the lines out of what the model wrote", () => {
  const long = `${"I know. ".repeat(50)}You came, Dr. Webb`;
  const elements = [
    { type: "scene_heading", text: " INT. BAR " },
    { type: "dialogue", text: long },
    { text: 1999 },
    { type: "shot", text: "" },
    null,
    "FADE OUT",
    { type: "transition", text: "CUT TO:" },
  ];
  const lines = [
    { type: "action", text: "INT. BAR" },
    { type: "dialogue", text: `${"I know. ".repeat(49)}I know.` },
    { type: "dialogue", text: "You came, Dr. Webb" },
    { type: "action", text: "1999" },
  ];
  expect(parseScreenplayLines(`\`\`\`json\n${JSON.stringify(elements)}\n\`\`\``, 6)).toEqual(lines);
  expect(parseScreenplayLines(JSON.stringify(elements))).toHaveLength(5);
});

it("gives each line of a speech a line of the script", () => {
  const speech = [{ type: "dialogue", text: "You came.\r\n\nI know.\n" }];
  const lines = ["You came.", "I know."].map((text) => ({ type: "dialogue", text }));
  expect(parseScreenplayLines(JSON.stringify(speech))).toEqual(lines);
});

it("allows 40 lines for each page begun", () => {
  const seconds = [undefined, 2, 67, 68, 127, 128, 500];
  expect(seconds.map((each) => mostLines(each))).toEqual([40, 40, 40, 80, 80, 120, 120]);
});
