import { afterAll, expect, test } from "vitest";
import { startSandbox } from "../../test/sandbox.ts";
import { temporaryFolder } from "../../test/temporary-folder.ts";
import { probe } from "../media/probe.ts";

const folder = temporaryFolder();
let sandbox = await startSandbox(folder);
afterAll(() => sandbox.stop());

function call(address: string, options: RequestInit = {}): Promise<Response> {
  const { ELEVENLABS_BASE_URL, ELEVENLABS_API_KEY } = sandbox.settings;
  return fetch(ELEVENLABS_BASE_URL + address, { ...options, headers: { "xi-api-key": ELEVENLABS_API_KEY } });
}
const post = (address: string, body: object) => call(address, { method: "POST", body: JSON.stringify(body) });
const bytesOf = async (response: Response) => new Uint8Array(await response.arrayBuffer());

const line =
  "Close the door behind you, child. The storm is coming, and nothing will be the same again after tonight.";

test("the library is searched by filters and words, page by page, and its previews play", async () => {
  const search = async (query: object) =>
    (await call(`/v1/shared-voices?${new URLSearchParams({ category: "high_quality", ...query })}`)).json();
  const all = await search({ page_size: 12, page: 2 });
  expect([all.voices.length, all.has_more]).toEqual([6, false]);

  const women = await search({
    gender: "female",
    age: "old",
    search: "A raspy voice that sounds Scottish",
    page_size: 10,
  });
  expect(women.voices[0]).toMatchObject({ name: "Agnes", accent: "scottish", gender: "female", age: "old" });
  expect(
    (await search({ accent: "us-southern" })).voices.map((voice: { name: string }) => voice.name),
  ).toEqual(["Josephine", "Hank"]);
  expect((await search({ accent: "american_southern" })).voices).toEqual([]);

  const preview = await fetch(women.voices[0].preview_url);
  expect((await probe(await bytesOf(preview))).seconds).toBeGreaterThan(2);
});

test("a designed voice can be saved, speaks, outlives the sandbox and can be deleted", async () => {
  const description = "An older female voice. with a Scottish accent";
  const designed = await post("/v1/text-to-voice/create-previews", {
    voice_description: description,
    text: line,
    guidance_scale: 35,
  });
  const { previews } = await designed.json();
  expect(new Set(previews.map((preview: { audio_base_64: string }) => preview.audio_base_64)).size).toBe(3);

  const wanted = { voice_name: "Morag", voice_description: description };
  expect((await post("/v1/text-to-voice", { ...wanted, generated_voice_id: "unknown" })).status).toBe(400);
  const chosen = { ...wanted, generated_voice_id: previews[1].generated_voice_id };
  const { voice_id } = await (await post("/v1/text-to-voice", chosen)).json();

  await sandbox.stop();
  sandbox = await startSandbox(folder);
  expect((await (await call("/v1/voices")).json()).voices).toMatchObject([{ voice_id, name: "Morag" }]);
  const spoken = await bytesOf(await post(`/v1/text-to-speech/${voice_id}`, { text: line }));
  expect(Buffer.from(spoken).toString("base64")).toBe(previews[1].audio_base_64);

  expect((await call(`/v1/voices/${voice_id}`, { method: "DELETE" })).status).toBe(200);
  expect((await post(`/v1/text-to-speech/${voice_id}`, { text: line })).status).toBe(404);
});

test("a recording becomes a voice, and loses its noise", async () => {
  const recording = await bytesOf(await post("/v1/text-to-speech/libraryWalter", { text: line }));
  const form = (part: string, bytes: Uint8Array<ArrayBuffer>) => {
    const data = new FormData();
    data.set("name", "My voice");
    data.set("description", "A man's voice");
    data.append(part, new Blob([bytes], { type: "audio/wav" }), "recording.wav");
    return { method: "POST", body: data };
  };
  const { voice_id } = await (await call("/v1/voices/add", form("files", recording))).json();
  expect((await post(`/v1/text-to-speech/${voice_id}`, { text: "Hello." })).status).toBe(200);
  expect((await call("/v1/voices/add", form("files", new Uint8Array(2000)))).status).toBe(400);

  const isolated = await probe(await bytesOf(await call("/v1/audio-isolation", form("audio", recording))));
  expect(isolated.seconds).toBeCloseTo((await probe(recording)).seconds, 0);
});

test.each([
  ["/v1/music", { prompt: "Slow strings", music_length_ms: 4000, force_instrumental: true }, 4],
  ["/v1/music", { prompt: "Slow strings", music_length_ms: 3000 }, 3],
  ["/v1/sound-generation", { text: "A door slams", duration_seconds: 0.5, loop: false }, 0.5],
  ["/v1/sound-generation", { text: "Rain", duration_seconds: 6 }, 6],
])("%s %o lasts as long as asked", async (address, body, seconds) => {
  const answer = await post(address, body);
  expect(answer.headers.get("content-type")).toBe("audio/mpeg");
  expect((await probe(await bytesOf(answer))).seconds).toBeCloseTo(seconds, 0);
});

test("refuses what the real service refuses, and what it is told to", async () => {
  const withoutKey = await fetch(`${sandbox.settings.ELEVENLABS_BASE_URL}/v1/voices`);
  expect([withoutKey.status, withoutKey.statusText]).toEqual([401, ""]);
  expect((await withoutKey.json()).detail.message).toBe("Invalid API key");
  const designed = { voice_description: "A deep, warm old voice", text: line };
  const refused: [address: string, body: object, field: string][] = [
    ["/v1/music", { prompt: "Strings", music_length_ms: 1000 }, "music_length_ms"],
    ["/v1/music", { prompt: "x".repeat(4101) }, "prompt"],
    ["/v1/sound-generation", { text: "x".repeat(451) }, "text"],
    ["/v1/text-to-speech/libraryWalter", {}, "text"],
    ["/v1/text-to-voice/create-previews", { ...designed, text: "Hello." }, "text"],
    ["/v1/text-to-voice/create-previews", { ...designed, voice_description: "Deep" }, "voice_description"],
    ["/v1/text-to-voice", { voice_name: "Deep", voice_description: "Deep" }, "voice_description"],
  ];
  for (const [address, body, field] of refused) {
    const answer = await post(address, body);
    expect([answer.status, await answer.json()]).toMatchObject([422, { detail: [{ loc: ["body", field] }] }]);
  }
  expect((await post("/v1/sound-effects", { text: "Rain" })).status).toBe(404);

  await sandbox.switch({
    kind: "fail",
    endpoint: "v1/music",
    status: 402,
    body: { detail: "Out of credits" },
  });
  const unpaid = await post("/v1/music", { prompt: "Strings" });
  expect([unpaid.status, await unpaid.json()]).toEqual([402, { detail: "Out of credits" }]);
  const say = () => post("/v1/text-to-speech/libraryWalter", { text: "Hello." });
  await sandbox.switch({ kind: "content-refusal", endpoint: "text-to-speech" });
  expect((await say()).status).toBe(400);
  await sandbox.switch({ kind: "empty-result", endpoint: "text-to-speech" });
  expect((await bytesOf(await say())).length).toBe(0);
});
