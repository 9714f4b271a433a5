import { afterAll, expect, test, vi } from "vitest";
import type { Order } from "../../common/orders.ts";
import { openFakeWindow } from "../../test/fake-window.ts";
import { openedFilm } from "../../test/opened-film.ts";
import { openRecentProject } from "./film-commands.ts";
import { followOrders } from "./follow-orders.ts";

afterAll(() => vi.unstubAllGlobals());

test("what can't be taken in stays ordered, and keeps nothing else away", async () => {
  const studio = openFakeWindow();
  const film = "/films/Harbour.qvtr";
  studio.answers["project:openByPath"] = openedFilm(film);
  studio.answers["orders:list"] = ["broken", "whole"].map((id) => ({
    ...{ id, kind: "restyle", place: id, film, answer: { success: true } },
  }));
  await openRecentProject(film);
  const came: string[] = [];
  const stop = followOrders(({ id }: Order) => {
    came.push(id);
    if (id === "broken") throw new Error("It names no clip.");
  });
  const closed = () => studio.requests.filter(({ channel }) => channel === "orders:close");
  await vi.waitFor(() => expect(closed()).toMatchObject([{ argument: ["whole"] }]));
  expect(came).toEqual(["broken", "whole"]);
  stop();
});
