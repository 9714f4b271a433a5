import fs from "node:fs";
import path from "node:path";

/** The house has floors: a folder may import what lies below it, and nothing else of ours. Folders on one floor don't
 *  know each other. Tests may import everything. */

/** From the ground up. */
const top = [
  ["common", "system"],
  ["desktop", "bridge"],
  ["main", "ui", "sandbox"],
];
/** What a floor below has and is closed to this folder all the same. */
const closed: Record<string, string[]> = {
  bridge: ["system"],
  ui: ["system", "desktop"],
  sandbox: ["desktop", "bridge"],
};

const inside: Record<string, string[][]> = {
  main: [
    ["known-error.ts"],
    ["studio.ts"],
    ["order-in-work.ts"],
    ["renamed-film.ts"],
    ["handlers.ts"],
    ["media"],
    ["storage", "services"],
    ["stills"],
    ["orders"],
    ["write", "direct", "cast", "create", "edit", "compose", "assistant", "admin"],
    ["shell"],
    ["start.ts"],
  ],
  ui: [
    ["window-events.ts"],
    ["bridge.ts"],
    ["access-token.ts"],
    ["backend.ts"],
    ["kit"],
    ["stores"],
    ["film"],
    ["look", "pictures", "media", "sound"],
    ["write", "direct", "cast", "create", "edit", "compose", "assistant"],
    ["sign-in", "restore", "clean-up", "feedback", "challenges", "chrome"],
    ["frame", "top-bar", "showcase"],
    ["app.tsx"],
    ["main.tsx"],
  ],
};
/** The sign-in screen opens the studio behind it. */
const exceptions = ["ui/sign-in/auth-gate.tsx -> ui/app.tsx"];

const root = path.resolve(import.meta.dirname, "..");
const problems = Object.keys(inside)
  .concat("common", "desktop", "bridge", "sandbox")
  .flatMap((folder) => sourcesIn(path.join(root, folder)))
  .flatMap((file) => importsOf(file).flatMap((imported) => problemWith(file, imported) ?? []));
problems.push(...bringsTheWeb(), ...loadedBeforeTheBrowser("main/start.ts"));
for (const problem of problems) console.error(problem);
if (problems.length > 0) process.exit(1);

function problemWith(file: string, imported: string): string | null {
  const [from, to] = [file, imported].map((each) => path.relative(root, each).split(path.sep).join("/"));
  if (exceptions.includes(`${from} -> ${to}`)) return null;
  const [folder, room] = from!.split("/") as [string, string];
  const [otherFolder, otherRoom] = to!.split("/") as [string, string];
  const floors = folder === otherFolder ? inside[folder] : top;
  const [mine, other] = folder === otherFolder ? [room, otherRoom] : [folder, otherFolder];
  if (!floors || mine === other) return null;
  const floorOf = (name: string) => floors.findIndex((floor) => floor.includes(name));
  if (floorOf(mine) < 0) return `${from}: scripts/check-floors.ts has no floor for "${mine}".`;
  const isBelow = floorOf(other) >= 0 && floorOf(other) < floorOf(mine);
  if (isBelow && !closed[folder]?.includes(otherFolder)) return null;
  return `${from} may not import ${to}: ${mine} stands below ${other}, or beside it.`;
}

/** An import of `node:http` loads all that Node has for the web too, which takes a tenth of the whole start.
 *  `process.getBuiltinModule` gives it alone. */
function bringsTheWeb(): string[] {
  return ["main", "desktop", "sandbox"]
    .flatMap((folder) => sourcesIn(path.join(root, folder)))
    .filter((file) => /^import (?!type ).*"node:http"/m.test(fs.readFileSync(file, "utf8")))
    .map((file) => `${path.relative(root, file)} imports node:http: take process.getBuiltinModule.`);
}

/** The browser takes longest to come up, so it is started first. Packages load meanwhile: whoever is needed before that
 *  imports them where they are used. */
function loadedBeforeTheBrowser(file: string, way: string[] = [], seen = new Set<string>()): string[] {
  if (seen.has(file)) return [];
  seen.add(file);
  const code = fs.readFileSync(path.join(root, file), "utf8");
  const found = [...code.matchAll(/^(?:import|export) (?!type )(?:[^"';]*? from )?"([^"]+)"/gm)];
  return found.flatMap(([, specifier = ""]) => {
    if (specifier.startsWith(".")) {
      const imported = path.join(path.dirname(file), specifier);
      return /\.(ts|mjs)$/.test(imported) ? loadedBeforeTheBrowser(imported, [...way, file], seen) : [];
    }
    if (specifier.startsWith("node:")) return [];
    return `"${specifier}" is loaded before the browser is started: ${[...way, file].join(" -> ")}`;
  });
}

function sourcesIn(folder: string): string[] {
  return fs
    .readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((name) => /\.tsx?$/.test(name) && !/\.test\.tsx?$|\.d\.ts$|vite\.config\.ts$/.test(name))
    .map((name) => path.join(folder, name));
}

function importsOf(file: string): string[] {
  const code = fs.readFileSync(file, "utf8");
  return [...code.matchAll(/(?:from|import\(?)\s*"(\.[^"]+)"/g)]
    .map(([, specifier]) => path.resolve(path.dirname(file), specifier!))
    .filter((imported) => /\.(tsx?|mjs)$/.test(imported));
}
