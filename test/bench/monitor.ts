/*
 * Measures how far picture and sound drift apart when the studio's monitor plays a film with many
 * cuts. One generated take flashes and beeps once a second, and the cut is made of pieces of it.
 * In the page, `listen` notes when each beep goes out and `watch` notes when each flash is shown.
 * Both use the clock of the page, so the two lists can be subtracted. `listen` has to be in place
 * before the studio connects its sound.
 */
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Clip } from "../../common/edit/timeline.ts";
import type { TakeRecord } from "../../common/takes.ts";
import type { Benchmark } from "../bench.ts";
import { cutOf } from "../cut-of-takes.ts";
import { placeFilm } from "../place-film.ts";
import { startStudio } from "../studio.ts";

const cuts = 30;
/**
 * At 24 frames a second this is 17.52 frames, so most cuts fall between two frames. The film lasts
 * 30 × 0.73 = 21.9 seconds.
 */
const seconds = 0.73;

/** Each clip flashes and beeps at the same moment. What counts is when one would see and hear it. */
export const monitorSync: Benchmark = {
  name: `Picture after sound at ${cuts} cuts in the monitor (within a frame, 42 ms)`,
  async run() {
    const home = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    const filePath = path.join(home, "take.mp4");
    // Frames 6 to 8 of every 24 are white. Frame 6 begins at 6 / 24 = 0.25 s, which is just when
    // the beep starts.
    const flash = "color=black:s=1280x720:r=24,drawbox=c=white:t=fill:enable='between(mod(n,24),6,8)'";
    const beep = "aevalsrc='between(mod(t,1),0.25,0.35)*sin(6000*t)/2':s=48000";
    const sources = [flash, beep].flatMap((source) => ["-f", "lavfi", "-t", "4", "-i", source]);
    execFileSync("ffmpeg", ["-v", "error", ...sources, "-pix_fmt", "yuv420p", filePath]);
    const take = {
      id: "take",
      sceneNumber: 1,
      takeNumber: 1,
      metadata: { filePath, duration: 4 },
    } as TakeRecord;
    const place = (_: Clip, index: number) => {
      // The clips start at second 0, 2, 1, 0 and so on of the take. No clip goes on where the one
      // before it stopped, so each cut is a real jump, and flash and beep come 0.25 s after it.
      // The latest end is 2.73, within the 4 seconds of the take.
      const [timelineIn, sourceIn] = [index * seconds, (index * 2) % 3];
      return { timelineIn, timelineOut: timelineIn + seconds, sourceIn, sourceOut: sourceIn + seconds };
    };
    placeFilm(home, "Flashes", { takes: [take], cut: cutOf(Array(cuts).fill(take), cuts, place) });
    const studio = await startStudio({ home });
    const { page } = studio;
    // The worklet of `listen` is loaded from a blob, which a content security policy can forbid.
    await page.setBypassCSP(true);
    // This takes effect only for documents loaded from now on, hence the reload.
    await page.evaluateOnNewDocument(listen);
    await page.reload();
    await studio.signIn();
    await studio.enter("EDIT");
    await page.waitForSelector('[aria-label="Program"] video:not([hidden])');
    const late = await page.evaluate(watch, cuts * seconds);
    await studio.kill();
    fs.rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    // The numbers are signed, a negative one meaning that the flash came before its beep. Without
    // a comparison function they would be sorted as text.
    late.sort((one, other) => one - other);
    const [first, middle, last] = [0, late.length >> 1, late.length - 1].map((at) => Math.round(late[at]!));
    return `${middle} ms, from ${first} to ${last} (${late.length} flashes)`;
  },
};

declare global {
  interface Window {
    /** When each beep leaves the loudspeaker, on the clock of the page. */
    beeps: number[];
  }
}

/** Runs in the page, before the studio does: hears all that goes to the loudspeaker. */
function listen(): void {
  window.beeps = [];
  // A beep swings through zero many times, so quiet samples alone don't end it. Only a loud sample
  // more than 20 ms after the last loud one is reported as a new beep. The beeps peak at 0.5, well
  // above the threshold of 0.2. Returning true keeps the processor running.
  const ear = `registerProcessor("ear", class extends AudioWorkletProcessor {
    last = 0;
    process([[samples = []]]) {
      samples.forEach((sample, index) => {
        if (Math.abs(sample) < 0.2) return;
        const time = currentTime + index / sampleRate;
        if (time - this.last > 0.02) this.port.postMessage(time);
        this.last = time;
      });
      return true;
    }
  })`;
  // The genuine method is kept because the replacement calls it; going through `this.connect`
  // there would never end.
  const connect = AudioNode.prototype.connect as (this: AudioNode, to: AudioNode) => AudioNode;
  AudioNode.prototype.connect = function (this: AudioNode, to: AudioNode) {
    if (to instanceof AudioDestinationNode) {
      const context = to.context as AudioContext;
      const code = URL.createObjectURL(new Blob([ear], { type: "text/javascript" }));
      void context.audioWorklet.addModule(code).then(() => {
        const node = new AudioWorkletNode(context, "ear");
        connect.call(this, node);
        // The ear writes nothing to its output, so this connection adds only silence to what is
        // heard.
        connect.call(node, to);
        node.port.onmessage = ({ data }) => {
          // The pair tells which moment of the audio clock goes out at which moment of the page's
          // clock. With 2.4 s at 9,000 ms, a beep at 2.5 s is noted at 9,100 ms.
          const { contextTime = 0, performanceTime = 0 } = context.getOutputTimestamp();
          window.beeps.push(performanceTime + (data - contextTime) * 1000);
        };
      });
    }
    return connect.call(this, to);
  } as typeof AudioNode.prototype.connect;
}

/** Runs in the page: plays the film and answers by how many milliseconds each flash is later than its beep. */
async function watch(length: number): Promise<number[]> {
  const program = document.querySelector('[aria-label="Program"]')!;
  const canvas = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true })!;
  const flashes: number[] = [];
  let wasBright = false;
  program.querySelector<HTMLElement>('[aria-label="Play/Pause"]')!.click();
  // One second more than the film lasts, to leave room for a late start.
  for (const end = performance.now() + (length + 1) * 1000; performance.now() < end; ) {
    const now = await new Promise<number>(requestAnimationFrame);
    const video = program.querySelector<HTMLVideoElement>("video:not([hidden])");
    // The whole picture is shrunk to one pixel, whose red value tells white from black. While no
    // video is visible the last pixel stays, so a gap doesn't count as a change.
    if (video) canvas.drawImage(video, 0, 0, 1, 1);
    const isBright = canvas.getImageData(0, 0, 1, 1).data[0]! > 128;
    if (isBright && !wasBright) flashes.push(now);
    wasBright = isBright;
  }
  return window.beeps.map((beep) => {
    // Each beep is paired with the flash nearest to it, before or after. Were there no flash at
    // all, the answer would be Infinity.
    const distances = flashes.map((flash) => flash - beep);
    return distances.reduce((near, each) => (Math.abs(each) < Math.abs(near) ? each : near), Infinity);
  });
}
