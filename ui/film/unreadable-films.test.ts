import fs from "node:fs";
import path from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { failure } from "../../common/result.ts";
import { projectHandlers } from "../../main/storage/project-handlers.ts";
import { readDocument, refuseLinkedDocuments } from "../../main/storage/project-reader.ts";
import { createTestStudio } from "../../test/fake-desktop.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { openProject } from "./film-commands.ts";
import { useFilmStatus } from "./film-status.ts";

afterEach(() => vi.unstubAllGlobals());

const folder = temporaryFolder();
const system = (code: string) => () => {
  throw Object.assign(new Error(`${code}: the system's own words, open`), { code, errno: -1 });
};

test.each([
  ["a full disk", system("ENOSPC"), "The disk is full."],
  ["a folder that is closed", system("EACCES"), "Nothing can be written to its folder."],
  ["a long name", system("ENAMETOOLONG"), "This name is too long for a folder or file."],
  ["many open files", system("EMFILE"), "Too many files are open on this computer."],
  ["a disk that is gone", system("EIO"), "Its folder can't be reached."],
  ["a damaged document", () => readDocument(damaged, null), "takes.json cannot be read."],
  ["something else", () => JSON.parse("{}").film.name, /^Cannot read properties/],
])("a film that can't be opened because of %s says so, and offers its backups", async (_, open, reason) => {
  expect(await troubleWith(answerOf(open))).toEqual({
    ...{ title: "Harbour could not be opened", way: "restore a backup" },
    reason: typeof reason === "string" ? reason : expect.stringMatching(reason),
  });
});

test("what is no film, or leads to another, has no backups", async () => {
  const studio = createTestStudio();
  studio.desktop.answers.push(folder);
  const none = await projectHandlers(studio)["project:open"]();
  expect(await troubleWith(none)).toMatchObject({
    reason: expect.stringMatching(/^Its folder holds no film/),
    way: "none",
  });

  fs.symlinkSync(folder, path.join(folder, "takes"));
  const linked = answerOf(() => refuseLinkedDocuments(folder));
  expect(await troubleWith(linked)).toMatchObject({
    reason: expect.stringMatching(/only a link to another/),
    way: "none",
  });
});

const damaged = path.join(folder, "takes.json");
fs.writeFileSync(damaged, "[");

function answerOf(open: () => unknown): object {
  try {
    return { answer: open() };
  } catch (error) {
    return failure(error);
  }
}

async function troubleWith(answer: object) {
  openFakeWindow().answers["project:open"] = { projectPath: "/films/Harbour.qvtr", ...answer };
  await openProject();
  return useFilmStatus.getState().trouble;
}
