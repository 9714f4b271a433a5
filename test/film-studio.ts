import path from "node:path";
import { setAccessToken } from "../main/services/access-token.ts";
import { createProjectStructure } from "../main/storage/project-writer.ts";
import { createTestStudio, type TestStudio } from "./fake-desktop.ts";
import type { TestSandbox } from "./sandbox.ts";

/** A studio whose user is signed in. */
export async function signedInStudio(sandbox: TestSandbox): Promise<TestStudio> {
  const studio = createTestStudio({ env: { ...sandbox.settings } });
  setAccessToken(studio, await sandbox.userToken());
  return studio;
}

/** A studio whose user is signed in and has opened a film. */
export async function openFilmStudio(
  sandbox: TestSandbox,
  name = "Harbour",
): Promise<{ studio: TestStudio; film: string; media: string }> {
  const studio = await signedInStudio(sandbox);
  const film = path.join(studio.folders.films, `${name}.qvtr`);
  createProjectStructure(studio, film);
  studio.project.path = film;
  return { studio, film, media: path.join(studio.folders.films, name) };
}
