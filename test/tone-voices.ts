import { execFileSync } from "node:child_process";
import http from "node:http";
import type { AddressInfo } from "node:net";
import { json } from "node:stream/consumers";
import { runFfmpeg } from "../main/media/ffmpeg.ts";
import { getVideoDuration } from "../main/media/measure.ts";

/** A voice service whose voices are tones, so that a test can hear who speaks when: "tone440" hums at 440 Hz, half a
 *  second for each word. */
export async function startToneVoices(): Promise<{ address: string; stop: () => void }> {
  const server = http.createServer(async (request, response) => {
    const [, hertz] = /text-to-speech\/tone(\d+)/.exec(request.url ?? "") ?? [];
    const { text = "" } = hertz ? ((await json(request)) as { text?: string }) : {};
    response.end(hertz ? hum(Number(hertz), text) : "{}");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}`, stop: () => void server.close() };
}

function hum(hertz: number, text: string): Buffer {
  const tone = `sine=f=${hertz}:d=${text.split(" ").length / 2}`;
  return execFileSync("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", tone, "-f", "mp3", "pipe:1"]);
}

/** When a tone is heard in a file: from and until which second, each time. */
export async function toneIn(file: string, hertz: number): Promise<[from: number, until: number][]> {
  const filter = `bandpass=f=${hertz}:t=h:w=60,bandpass=f=${hertz}:t=h:w=60,silencedetect=n=-40dB:d=0.1`;
  const { report } = await runFfmpeg(["-i", file, "-vn", "-af", filter, "-f", "null", "-"]);
  // Between the silences, the first of which may begin with the file and the last of which ends with it.
  const starts = [0, ...secondsOf(report, "silence_end")];
  const ends = [...secondsOf(report, "silence_start"), await getVideoDuration(file)];
  return starts.flatMap((from, i) => (ends[i]! - from > 0.1 ? [[from, ends[i]!]] : []));
}

function secondsOf(report: string, event: string): number[] {
  return [...report.matchAll(new RegExp(`${event}: (-?[\\d.]+)`, "g"))].map(([, second]) => Number(second));
}
