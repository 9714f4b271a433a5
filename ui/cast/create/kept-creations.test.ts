import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";

afterAll(() => vi.unstubAllGlobals());

/** The window's modules begin anew; only what it remembers is there. */
async function openWindow() {
  vi.resetModules();
  return import("./creation.ts");
}

test("an unfinished actor outlives the window, but for what was under way", async () => {
  const studio = openFakeWindow();
  let { creationAt, formNow, endCreation } = await openWindow();
  let creation = creationAt("role 1 MARA", { keptAs: "role /film MARA" });
  creation.screen.setState({ method: "random" });
  creation.typed.setState({ name: "Ada", age: Number.NaN });
  creation.look.setState({ step: "generating", headshotPath: "/ada.png" });
  creation.person.setState({ shoot: "shooting-test", photos: ["/a.jpg", null, null, null, null] });
  creation.savedVoiceIds.add("tried");
  creation.savedVoiceIds.add("accepted");
  creation.voice.setState({ accepted: { voiceId: "accepted", name: "Ada Voice", source: "designed" } });
  const { workingActorId } = creation;

  ({ creationAt, formNow, endCreation } = await openWindow());
  creation = creationAt("role 2 MARA", { keptAs: "role /film MARA" });
  expect(creation.workingActorId).toBe(workingActorId);
  expect(formNow(creation)).toMatchObject({ name: "Ada", age: Number.NaN });
  expect(creation.look.getState()).toMatchObject({ step: "result", headshotPath: "/ada.png" });
  expect(creation.person.getState()).toMatchObject({
    shoot: "writing",
    photos: ["/a.jpg", null, null, null, null],
  });
  expect(creation.screen.getState().method).toBeNull();
  const deleted = () => studio.requests.filter(({ channel }) => channel === "voice:delete");
  expect(deleted()).toMatchObject([{ argument: { voiceId: "tried" } }]);
  expect(creation.voice.getState().accepted?.name).toBe("Ada Voice");

  endCreation(creation);
  ({ creationAt, formNow } = await openWindow());
  expect(formNow(creationAt("role 3 MARA", { keptAs: "role /film MARA" })).name).toBe("");
});
