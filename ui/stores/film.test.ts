/*
 * Follows films through opening, moving and renaming, and checks by their ids which late answers
 * still apply. The project store changes the open film, and film.ts remembers which id belongs to
 * which folder.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../test/fake-window.ts";
import { followRename, idOfFilmAt, ifSameProject, projectToken } from "./film.ts";
import { useProjectStore } from "./project.ts";

const film = () => useProjectStore.getState();

beforeEach(() => void openFakeWindow());
afterEach(() => void vi.unstubAllGlobals());

describe("whose answer it is", () => {
  test("an answer is applied as long as its film is open, and again when the film is opened again", () => {
    film().enterFilm("/films/A.qvtr", "A");
    const token = projectToken();
    const arrives = () => ifSameProject(token, () => {});

    // Opening the same folder again gives the same id, so the token still fits.
    film().enterFilm("/films/A.qvtr", "A");
    expect(arrives()).toBe(true);
    film().moveFilm("/films/A, second cut.qvtr", "A, second cut");
    expect(arrives()).toBe(true);

    // The film moved away from this folder, so what is opened here now is another film with
    // another id.
    film().enterFilm("/films/A.qvtr", "A");
    expect(arrives()).toBe(false);
    film().beginFilm();
    expect(arrives()).toBe(false);
    film().enterFilm("/films/A, second cut.qvtr", "A, second cut");
    expect(arrives()).toBe(true);

    // A new film takes over the folder, so even the same path no longer leads to the old token.
    film().beginFilm("A", "/films/A, second cut.qvtr");
    expect(arrives()).toBe(false);
  });

  test("what was ordered before a film was renamed finds it, also after a reload, and no film in its old place", () => {
    film().enterFilm("/films/Draft.qvtr", "Draft");
    film().moveFilm("/films/Final.qvtr", "Final");
    followRename("/films/Draft.qvtr", "/films/Final.qvtr");
    film().enterFilm("/films/Final.qvtr", "Final");
    // The former path still leads to the renamed film, until a film is opened in that folder.
    expect(idOfFilmAt("/films/Draft.qvtr")).toBe(projectToken());
    film().enterFilm("/films/Draft.qvtr", "Another");
    expect(idOfFilmAt("/films/Draft.qvtr")).toBe(projectToken());
    expect(idOfFilmAt("/films/Final.qvtr")).not.toBe(projectToken());

    // A new window reads its open orders before it hears of any film.
    const token = idOfFilmAt("/films/Before.qvtr");
    // The id given out for the old path moves to the new one, so the film opened there later
    // matches the token.
    followRename("/films/Before.qvtr", "/films/After.qvtr");
    film().enterFilm("/films/After.qvtr", "After");
    expect(projectToken()).toBe(token);
  });

  test("what is not applied is not called", () => {
    const apply = vi.fn();
    expect(ifSameProject("another film", apply)).toBe(false);
    expect(apply).not.toHaveBeenCalled();
  });
});
