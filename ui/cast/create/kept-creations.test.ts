import { afterAll, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { projectToken, settleFilm } from "../../stores/film.ts";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { generateDescribedHeadshot } from "../describe/find-look.ts";
import { designVoiceFromForm } from "../voice/design-voices.ts";
import { formNow } from "./actor-form.ts";
import { type Creation, creationAt, creationsAt, endCreation } from "./creation.ts";

afterAll(() => vi.unstubAllGlobals());

/** The film has another name in each run of the studio. */
function inRun(run: number): Creation {
  settleFilm({ id: `run-${run}`, path: "/film" });
  return creationAt(`role run-${run} MARA`);
}

test("an unfinished actor outlives the window, but for what was under way", async () => {
  const studio = openFakeWindow();
  const { typed, look, person, voice, savedVoiceIds, workingActorId } = inRun(1);
  const photos = ["/a.jpg", null, null, null, null];
  typed.setState({ name: "Ada", age: Number.NaN });
  look.setState({ step: "generating", headshotPath: "/ada.png" });
  person.setState({ shoot: "shooting-test", photos });
  voice.setState({ selected: 2, line: "They never knock." });
  savedVoiceIds.add("tried").add("accepted");
  voice.setState({ accepted: { voiceId: "accepted", name: "Ada Voice", source: "designed" } });

  const resumed = inRun(2);
  expect(resumed.workingActorId).toBe(workingActorId);
  expect(formNow(resumed)).toMatchObject({ name: "Ada", age: Number.NaN });
  expect(resumed.look.getState()).toMatchObject({ step: "result", headshotPath: "/ada.png" });
  expect(resumed.person.getState()).toMatchObject({ shoot: "writing", photos });
  expect(resumed.voice.getState()).toMatchObject({
    accepted: { name: "Ada Voice" },
    selected: 2,
    line: "They never knock.",
  });
  const deleted = studio.requests.filter(({ channel }) => channel === "voice:delete");
  expect(deleted).toMatchObject([{ argument: { voiceId: "tried" } }]);

  endCreation(resumed);
  expect(formNow(inRun(3)).name).toBe("");
});

test("an unfinished actor for a role is there again in a film that got a name meanwhile", () => {
  openFakeWindow();
  const { beginFilm, moveFilm } = useProjectStore.getState();
  beginFilm();
  creationAt(`role ${projectToken()} MARA`).typed.setState({ name: "Ida" });
  moveFilm("/films/The Last Ferry.qvtr", "The Last Ferry");
  settleFilm({ id: "next-run", path: "/films/The Last Ferry.qvtr" });
  const resumed = creationAt("role next-run MARA");
  expect(formNow(resumed).name).toBe("Ida");
  endCreation(resumed);
});

test("an unfinished actor for a role goes along when the role gets another name", () => {
  const studio = openFakeWindow();
  useProjectStore.getState().beginFilm("Fog", "/films/Fog.qvtr");
  const { addCharacter, updateCharacter } = useProductionStore.getState();
  const id = addCharacter({ name: "GUARD" });
  const guard = creationAt(`role ${projectToken()} GUARD`);
  guard.look.setState({ headshotPath: "/guard.png" });
  guard.voiceOrders.setState({ low: ["voices"] });
  updateCharacter(id, { name: "TOMAS" });
  guard.typed.setState({ name: "Ivo" });
  expect(creationAt(`role ${projectToken()} TOMAS`)).toBe(guard);
  // After a restart too.
  settleFilm({ id: "next-run", path: "/films/Fog.qvtr" });
  const resumed = creationAt("role next-run TOMAS");
  expect([formNow(resumed).name, resumed.look.getState().headshotPath]).toEqual(["Ivo", "/guard.png"]);
  expect(creationsAt("role next-run GUARD")).toEqual([]);
  expect(studio.requests.filter(({ channel }) => channel === "orders:close")).toEqual([]);
  endCreation(resumed);
});

test("an unfinished actor of an older studio goes on in the way that made them", async () => {
  const studio = openFakeWindow();
  const fresh = creationAt("elsewhere");
  const [look, person, builder] = [fresh.look, fresh.person, fresh.builder].map((part) => part.getState());
  const accepted = (voiceId: string) => ({ voiceId, name: "Voice", source: "designed" });
  const shared = {
    workingActorId: "actor-custom-1",
    method: "real-person",
    typed: { name: "Dana" },
    look: { ...look, headshotPath: "/ada.png" },
    person: { ...person, photos: ["/dana.jpg", null, null, null, null] },
    builder: { ...builder, chips: ["Raspy"], voiceDescription: "raspy", headshotPath: "/isla.png" },
    voice: accepted("dana"),
    builderVoice: accepted("isla"),
    voiceOrders: { raspy: ["isla.json"], low: ["dana.json"] },
    openVoices: null,
    savedVoiceIds: ["dana", "isla"],
  };
  studio.localStorage.setItem("qvtr_unfinished_actors", JSON.stringify({ board: shared }));
  const partsOf = ({ method, screen, voice, look }: Creation) => [
    ...[method, screen.getState().isOpen],
    ...[voice.getState().accepted?.voiceId, look.getState().headshotPath],
  ];
  const ways = creationsAt("board");
  expect(ways.map((way) => [formNow(way).name, ...partsOf(way)])).toEqual([
    ["Dana", "describe", false, undefined, "/ada.png"],
    ["Dana", "real-person", true, "dana", null],
    ["", "ai-generate", false, "isla", "/isla.png"],
  ]);
  expect(ways.map((way) => Object.keys(way.voiceOrders.getState()))).toEqual([[], ["low"], ["raspy"]]);
  expect(studio.requests.filter(({ channel }) => channel === "voice:delete")).toEqual([]);
  ways.forEach(endCreation);
  expect(creationsAt("board")).toEqual([]);
});

test("faces and voices that were ordered, and a recording, are there again", async () => {
  const studio = openFakeWindow();
  vi.stubGlobal("fetch", async (url: string) => new Response(`heard at ${url}`));
  const order = Promise.withResolvers();
  const onTheirWay = Promise.withResolvers();
  studio.answers["voice:enhance-prompt"] = studio.answers["image:enhance-prompt"] = { enhanced: "better" };
  studio.answers["voice:design-from-text"] = studio.answers["image:generate-headshot"] = order.promise;
  studio.answers["orders:answer"] = () => onTheirWay.promise;
  studio.answers["unfinished:keep-recording"] = { success: true, filePath: "/recording.webm" };

  const before = inRun(4);
  before.recorder.recording.setState({ phase: "done", seconds: 12, take: new Blob(["hum"]) });
  await vi.waitFor(() => expect(before.person.getState().recording).not.toBeNull());
  void designVoiceFromForm(before);
  void generateDescribedHeadshot(before);
  const asked = (channel: string) => studio.requests.filter((request) => request.channel === channel);
  await vi.waitFor(() => expect(asked("voice:design-from-text")).toHaveLength(1));

  const after = inRun(5);
  expect(after.look.getState().step).toBe("generating");
  expect([after.voice.getState().isOpen, after.voice.getState().soughtFor]).toEqual([
    true,
    "Male. Good quality.",
  ]);
  onTheirWay.resolve({ success: true, previews: [{ generatedVoiceId: "one" }], imagePath: "/a.png" });
  await vi.waitFor(() =>
    expect(after.look.getState()).toMatchObject({ step: "result", headshotPath: "/a.png" }),
  );
  await vi.waitFor(() => expect(after.voice.getState().previews).toEqual([{ generatedVoiceId: "one" }]));
  const { take, seconds } = after.recorder.recording.getState();
  expect([await take?.text(), seconds]).toEqual(["heard at /local/recording.webm", 12]);

  studio.requests.length = 0;
  endCreation(after);
  const closed = ["unfinished:forget", "orders:close"].map((channel) => asked(channel)[0]?.argument);
  expect(closed).toEqual([
    { names: [expect.stringMatching(/^recording/)] },
    [expect.stringMatching(/^voices/)],
  ]);
});

test("nothing that was ordered for somebody who is given up stays behind", () => {
  const studio = openFakeWindow();
  const { look, person } = creationAt("board");
  const ordered = (order: string) => ({ prompt: "An actor.", order });
  look.setState({ overtaken: [ordered("earlier face")], painting: ordered("face") });
  person.setState({ order: "person" });
  endCreation(creationAt("board"));
  const closed = studio.requests.filter(({ channel }) => channel === "orders:close");
  expect(closed.flatMap(({ argument }) => argument)).toEqual(["earlier face", "face", "person"]);
});
