import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { readSettingsAgain } from "./settings-file.ts";

test("settings are read as people copy them, and what is set already stays", () => {
  const settingsFile = path.join(temporaryFolder(), ".env");
  const env: NodeJS.ProcessEnv = { GEMINI_API_KEY: "mine" };
  readSettingsAgain({ env, settingsFile });
  const lines = [
    "BACKEND_URL=studio.example.com/",
    'SITE_URL="http://example.com/film"',
    "GEMINI_API_KEY=other",
  ];
  fs.writeFileSync(settingsFile, lines.join("\n"));
  readSettingsAgain({ env, settingsFile });
  expect(env).toEqual({
    BACKEND_URL: "https://studio.example.com",
    SITE_URL: "http://example.com/film",
    GEMINI_API_KEY: "mine",
  });
});
