// Every npm script begins here, on whatever Node the machine has: it sets up what is missing, then hands over
// to the Node that the project brings.
import { spawn, spawnSync } from "node:child_process";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { findPrograms } from "../system/programs.mjs";
import { setUp } from "./set-up.mjs";

const root = fileURLToPath(new URL("..", import.meta.url));
const [command, ...rest] = process.argv.slice(2);

const check = [
  ["node_modules/typescript/bin/tsc", "-p", "."],
  ["node_modules/@biomejs/biome/bin/biome", "check", "."],
  ["scripts/check-floors.ts"],
];
const commands = {
  start: [["scripts/start.mjs"]],
  dev: [["scripts/dev.ts"]],
  check,
  test: [...check, ["node_modules/vitest/vitest.mjs", "run"]],
  bench: [["test/bench.ts"]],
};

const steps = commands[command];
if (!steps) {
  console.error(`There is no "${command}". Choose one of: ${Object.keys(commands).join(", ")}.`);
  process.exit(2);
}

if (/[#?]/.test(root)) {
  console.error(
    `The studio's window can't be built in "${root}": rename the folder that has a "#" or "?" in its name.`,
  );
  process.exit(1);
}

const node = await setUp(root, { tools: command !== "check" });
if (command === "test" || command === "bench") {
  // They call ffmpeg by its name, and a Mac may have it among the packages only.
  const folders = ["ffmpeg", "ffprobe"].map((name) => path.dirname(findPrograms(name)[0]));
  process.env.PATH = [process.env.PATH, ...folders].join(path.delimiter);
}
const last = steps.at(-1);
for (const step of steps.slice(0, -1)) {
  const { status } = spawnSync(node, step, { cwd: root, stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

const child = spawn(node, [...last, ...rest], { cwd: root, stdio: "inherit" });
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => child.kill(signal));
child.on("exit", (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
