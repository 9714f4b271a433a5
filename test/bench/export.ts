/*
 * Compares `exportSequence` with a single ffmpeg run that joins and encodes the same takes. The
 * takes are made first, in a temporary folder, and both ways then cut the same range out of each.
 * The comparison is made once for trimmed takes and once for whole ones, and each gives a ratio of
 * the best times.
 */
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { ExportClip } from "../../bridge/contracts/edit.ts";
import { exportSequence } from "../../main/edit/export/export-sequence.ts";
import type { Benchmark } from "../bench.ts";

/**
 * It blocks until ffmpeg has ended and throws if that fails. `-y` lets later rounds overwrite the
 * file of the round before.
 */
const ffmpeg = (...args: string[]) => execFileSync("ffmpeg", ["-v", "error", "-y", ...args]);
const count = 8;
const seconds = 4;

/** Against one run of ffmpeg that joins and encodes the same takes, without a thought for cuts, gaps and shapes. */
export const sequenceExport: Benchmark = {
  name: `Exporting ${count} takes in 1080p against one plain run, trimmed (at most 1.1) and whole (a tenth)`,
  async run() {
    const folder = fs.mkdtempSync(path.join(os.tmpdir(), "bench-"));
    const inFolder = (name: string) => path.join(folder, name);
    const takes = Array.from({ length: count }, (_, take) => inFolder(`${take}.mp4`));
    for (const [take, file] of takes.entries()) {
      // Each take has its own colour and tone: take 3 is turned by 90 degrees and sounds at 350
      // Hz.
      const sources = [`testsrc2=s=1920x1080:r=24,hue=h=${take * 30}`, `sine=f=${200 + take * 50}`];
      const inputs = sources.flatMap((source) => ["-f", "lavfi", "-t", String(seconds), "-i", source]);
      ffmpeg(...inputs, "-pix_fmt", "yuv420p", "-preset", "veryfast", file);
    }
    const took = async (work: () => unknown) => {
      const began = performance.now();
      await work();
      return performance.now() - began;
    };
    const plainRun = (sourceIn: number, sourceOut: number) => {
      // In ffmpeg's concat list these two lines belong to the `file` line above them, so they are
      // repeated for each take.
      const points = `inpoint ${sourceIn}\noutpoint ${sourceOut}`;
      fs.writeFileSync(inFolder("list"), takes.map((file) => `file '${file}'\n${points}`).join("\n"));
      const coding = ["-c:v", "libx264", "-crf", "18", "-preset", "slow", "-c:a", "aac", "-b:a", "192k"];
      return took(() =>
        ffmpeg("-f", "concat", "-safe", "0", "-i", inFolder("list"), ...coding, inFolder("plain.mp4")),
      );
    };
    const exported = (sourceIn: number, sourceOut: number) => {
      const clips: ExportClip[] = takes.map((filePath) => ({ filePath, sourceIn, sourceOut }));
      return took(() =>
        exportSequence({ clips, outputPath: inFolder("film.mp4"), quality: "high" }, () => {}),
      );
    };
    const ratios: string[] = [];
    // From 1 to 4 each take gives three seconds, 24 in all; from 0 they are used whole, 32 in all.
    for (const sourceIn of [1, 0]) {
      let [plain, own] = [Infinity, Infinity];
      // In turn, and the best of each: a busy moment of the machine must not count for one of them only.
      for (let round = 0; round < 3; round++) {
        plain = Math.min(plain, await plainRun(sourceIn, seconds));
        own = Math.min(own, await exported(sourceIn, seconds));
      }
      ratios.push(
        `${(own / plain).toFixed(2)}× (${(own / 1000).toFixed(1)} s to ${(plain / 1000).toFixed(1)} s)`,
      );
    }
    fs.rmSync(folder, { recursive: true });
    return ratios.join(", ");
  },
};
