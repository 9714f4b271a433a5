// Brings what the studio needs and the machine lacks: packages with Node 24, ffmpeg with ffprobe, Chromium and
// fonts. Runs on Node 20, so it is plain JavaScript.
import { spawnSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";

/** Returns the path of the project's own Node. */
export function setUp(root, { tools = true } = {}) {
  installPackages(root);
  if (tools) installTools();
  return path.join(root, "node_modules/.bin/node");
}

function installPackages(root) {
  const wanted = path.join(root, "package-lock.json");
  const installed = path.join(root, "node_modules/.installed-lock.json");
  const node = path.join(root, "node_modules/.bin/node");
  if (fs.existsSync(node) && same(wanted, installed)) return;
  console.log("Setting up the studio's packages. This happens once and takes about a minute.");
  const { status } = spawnSync("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    cwd: root,
    stdio: "inherit",
  });
  if (status !== 0) stop("The packages could not be installed. Check the network connection and try again.");
  fs.copyFileSync(wanted, installed);
}

function same(a, b) {
  return fs.existsSync(b) && fs.readFileSync(a).equals(fs.readFileSync(b));
}

const chromiumPlaces = [
  process.env.CHROMIUM_PATH,
  "chromium",
  "chromium-browser",
  "google-chrome",
  "google-chrome-stable",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
].filter(Boolean);

const tools = [
  { name: "ffmpeg", places: ["ffmpeg"], apt: ["ffmpeg"], brew: ["ffmpeg"] },
  { name: "ffprobe", places: ["ffprobe"], apt: ["ffmpeg"], brew: ["ffmpeg"] },
  {
    name: "Chromium",
    places: chromiumPlaces,
    apt: ["chromium", "fonts-noto-color-emoji"],
    brew: ["--cask", "chromium"],
  },
];
// Homebrew's ffmpeg can't speak, which the people in the sandbox's films do. The studio runs without.
if (process.platform === "darwin") {
  tools.push({ name: "espeak-ng", places: ["espeak-ng"], apt: [], brew: ["espeak-ng"], optional: true });
}

function installTools() {
  const missing = tools.filter((tool) => !tool.places.some(exists));
  if (missing.length === 0) return;
  const names = missing.map((tool) => tool.name).join(" and ");

  if (process.platform === "darwin" && exists("brew")) {
    for (const tool of missing) run("brew", ["install", ...tool.brew]);
  } else if (exists("apt-get") && (process.getuid?.() === 0 || mayUseSudo())) {
    const packages = [...new Set(missing.flatMap((tool) => tool.apt))];
    console.log(`Installing ${names}.`);
    const prefix = process.getuid?.() === 0 ? [] : ["sudo", "-n"];
    const environment = ["env", "DEBIAN_FRONTEND=noninteractive"];
    const apt = [...prefix, ...environment, "apt-get", "-q", "-y"];
    run(apt[0], [...apt.slice(1), "update"]);
    run(apt[0], [...apt.slice(1), "install", "--no-install-recommends", ...packages]);
  }

  const still = tools.filter((tool) => !tool.optional && !tool.places.some(exists)).map((tool) => tool.name);
  if (still.length > 0) stop(`The studio needs ${still.join(" and ")}. Install it, then run this again.`);
}

function mayUseSudo() {
  return spawnSync("sudo", ["-n", "true"], { stdio: "ignore" }).status === 0;
}

function run(command, args) {
  spawnSync(command, args, { stdio: ["ignore", "ignore", "inherit"] });
}

function exists(program) {
  if (program.startsWith("/")) return fs.existsSync(program);
  return (process.env.PATH ?? "")
    .split(path.delimiter)
    .some((folder) => folder && fs.existsSync(path.join(folder, program)));
}

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

// An update brings its packages before it takes over.
if (import.meta.main) setUp(process.cwd());
