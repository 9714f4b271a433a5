// Brings what the studio needs and the machine lacks: packages with Node 24, ffmpeg with ffprobe, Chromium and
// a font with emoji. Runs on Node 20, so it is plain JavaScript.
import { spawnSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { findChromium, findProgram } from "../desktop/find-chromium.mjs";

/** Returns the path of the project's own Node. */
export function setUp(root, { tools = true } = {}) {
  installPackages(root);
  if (tools) installTools(root);
  return path.join(root, "node_modules/.bin/node");
}

function installPackages(root) {
  const wanted = path.join(root, "package-lock.json");
  const installed = path.join(root, "node_modules/.installed-lock.json");
  const node = path.join(root, "node_modules/.bin/node");
  if (fs.existsSync(node) && same(wanted, installed)) return;
  console.log("Setting up the studio's packages. This happens once and takes about a minute.");
  const { status } = spawnSync(
    "npm",
    ["ci", "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"],
    {
      cwd: root,
      stdio: "inherit",
    },
  );
  // Node is a package for each system, and one that npm can't load it leaves out without a word.
  if (status !== 0 || !fs.existsSync(node)) {
    stop("The packages could not be installed. Check the network connection and try again.");
  }
  fs.copyFileSync(wanted, installed);
}

function same(a, b) {
  return fs.existsSync(b) && fs.readFileSync(a).equals(fs.readFileSync(b));
}

const isMac = process.platform === "darwin";
const tools = [
  {
    name: "ffmpeg",
    exists: () => findProgram(["ffmpeg"]) && findProgram(["ffprobe"]),
    packages: { apt: ["ffmpeg"], brew: ["ffmpeg"] },
  },
  { name: "Chromium", exists: findChromium, packages: { apt: ["chromium"], brew: ["google-chrome"] } },
  {
    name: "a font with emoji",
    exists: () => isMac || spawnSync("fc-list", [":lang=und-zsye"]).stdout?.length > 0,
    packages: { apt: ["fonts-noto-color-emoji"], brew: [] },
    optional: true,
  },
  {
    // Homebrew's ffmpeg can't speak, which the people in the sandbox's films do.
    name: "espeak-ng",
    exists: () => !isMac || findProgram(["espeak-ng"]),
    packages: { apt: [], brew: ["espeak-ng"] },
    optional: true,
  },
];

function installTools(root) {
  // The studio's settings may name a Chromium of their own.
  const settings = path.join(root, ".env");
  const named =
    fs.existsSync(settings) && /^CHROMIUM_PATH=["']?(.+?)["']?$/m.exec(fs.readFileSync(settings, "utf8"));
  if (named) process.env.CHROMIUM_PATH ??= named[1];

  const missing = tools.filter((tool) => !tool.exists());
  if (missing.length === 0) return;
  const manager = packageManager();
  const packages = manager ? missing.flatMap((tool) => tool.packages[manager.name]) : [];
  if (manager?.isAllowed()) {
    console.log(`Installing ${listed(missing)}. This happens once and takes a few minutes.`);
    manager.install(packages);
  }

  const still = missing.filter((tool) => !tool.optional && !tool.exists());
  if (still.length === 0) return;
  const how = manager ? ` with "${manager.command} ${packages.join(" ")}"` : "";
  stop(
    `The studio needs ${listed(still)}: install ${still.length > 1 ? "them" : "it"}${how}, then try again.`,
  );
}

function packageManager() {
  if (findProgram(["brew"])) {
    return {
      name: "brew",
      command: "brew install",
      isAllowed: () => true,
      install: (packages) => run("brew", ["install", ...packages]),
    };
  }
  if (!findProgram(["apt-get"])) return undefined;
  const isRoot = process.getuid() === 0;
  const apt = [
    ...(isRoot ? [] : ["sudo", "-n"]),
    "env",
    "DEBIAN_FRONTEND=noninteractive",
    "apt-get",
    "-q",
    "-y",
  ];
  return {
    name: "apt",
    command: "sudo apt-get install",
    isAllowed: () => isRoot || spawnSync("sudo", ["-n", "true"], { stdio: "ignore" }).status === 0,
    install(packages) {
      run(...apt, "update");
      run(...apt, "install", "--no-install-recommends", ...packages);
    },
  };
}

function run(program, ...args) {
  spawnSync(program, args.flat(), { stdio: ["ignore", "ignore", "inherit"] });
}

function listed(tools) {
  return tools.map((tool) => tool.name).join(" and ");
}

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

// An update brings its packages before it takes over.
if (import.meta.main) setUp(process.cwd());
