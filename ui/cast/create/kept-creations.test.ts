import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { creationAt, endCreation, formNow } from "./creation.ts";

afterAll(() => vi.unstubAllGlobals());

/** The place has another name in each run of the studio. */
const inRun = (run: number) => creationAt(`role ${run} MARA`, { keptAs: "role /film MARA" });

test("an unfinished actor outlives the window, but for what was under way", async () => {
  const studio = openFakeWindow();
  const { screen, typed, look, person, voice, savedVoiceIds, workingActorId } = inRun(1);
  const photos = ["/a.jpg", null, null, null, null];
  screen.setState({ method: "random" });
  typed.setState({ name: "Ada", age: Number.NaN });
  look.setState({ step: "generating", headshotPath: "/ada.png" });
  person.setState({ shoot: "shooting-test", photos });
  savedVoiceIds.add("tried").add("accepted");
  voice.setState({ accepted: { voiceId: "accepted", name: "Ada Voice", source: "designed" } });

  const resumed = inRun(2);
  expect(resumed.workingActorId).toBe(workingActorId);
  expect(formNow(resumed)).toMatchObject({ name: "Ada", age: Number.NaN });
  expect(resumed.look.getState()).toMatchObject({ step: "result", headshotPath: "/ada.png" });
  expect(resumed.person.getState()).toMatchObject({ shoot: "writing", photos });
  expect(resumed.screen.getState().method).toBeNull();
  expect(resumed.voice.getState().accepted?.name).toBe("Ada Voice");
  const deleted = studio.requests.filter(({ channel }) => channel === "voice:delete");
  expect(deleted).toMatchObject([{ argument: { voiceId: "tried" } }]);

  endCreation(resumed);
  expect(formNow(inRun(3)).name).toBe("");
});
