import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openedFilm } from "../../test/opened-film.ts";
import { closeProject, openRecentProject } from "../film/film-commands.ts";
import { projectToken } from "../stores/film.ts";
import { useImportedMediaStore } from "../stores/imported-media.ts";
import { listImported } from "./list-imported.ts";

vi.mock("./sound-file.ts", () => ({ durationOf: async () => 30 }));
afterAll(() => vi.unstubAllGlobals());

test("what arrives while another film is open is listed in the one that it was brought into", async () => {
  const studio = openFakeWindow();
  studio.answers["project:save"] = (_: unknown, about: object) => ({ success: true, ...about });
  const open = (name: string) => {
    studio.answers["project:openByPath"] = openedFilm(`/films/${name}.qvtr`);
    return openRecentProject(`/films/${name}.qvtr`);
  };
  await open("Harbour");
  const film = projectToken();
  await open("Second");
  const rain = { name: "rain.wav", filePath: "/films/Harbour.qvtr/audio/imports/rain.wav", fileSize: 9 };
  await listImported(film, { videos: [], audios: [{ ...rain, duration: 0 }] });
  expect(useImportedMediaStore.getState().audios).toEqual([]);
  await open("Harbour");
  await vi.waitFor(() =>
    expect(useImportedMediaStore.getState().audios).toMatchObject([{ ...rain, duration: 30 }]),
  );
  await closeProject();
});
