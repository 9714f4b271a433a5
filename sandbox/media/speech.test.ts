import { execFileSync } from "node:child_process";
import { expect, test } from "vitest";
import { loadAnew, pretendSystem } from "../../test/pretend-system.ts";
import { probe } from "./probe.ts";

/** Lacks one of its voices. */
const say = `
[ "$2" = Daniel ] && exit 1
for file; do :; done
[ "$1" = -v ] && shift 2
${execFileSync("which", ["ffmpeg"], { encoding: "utf8" }).trim()} -v error -f lavfi -i "sine=d=$(wc -w < "$2")" "$file"
`;

test("on a Mac its own voices speak, and another one where one was removed", async () => {
  const { asked } = pretendSystem("darwin", { say });
  loadAnew();
  const { speakMp3 } = await import("./speech.ts");
  const line = { text: "Three words long", pace: 1 };
  for (const [seed, gender] of [
    ["NORA", "female"],
    ["JON", "male"],
    ["TOMAS", "male"],
    ["PIET", "male"],
  ] as const) {
    const { seconds } = await probe(await speakMp3({ ...line, seed, gender }));
    expect(seconds).toBeGreaterThan(2.5);
    expect(seconds).toBeLessThan(3.5);
  }
  const voices = asked().map((call) => call.split(" ")[2]);
  expect(voices).toContain("Daniel");
  expect(asked()).toContain("say -f line0.txt -o line0.aiff");
});
