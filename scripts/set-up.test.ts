import { expect, test } from "vitest";
import lockFile from "../package-lock.json" with { type: "json" };

test("each system gets its Node, and all get the same", () => {
  const packages: Record<string, { version?: string; bin?: object; os?: unknown; cpu?: unknown }> =
    lockFile.packages;
  const nodes = Object.values(packages).filter(({ bin = {} }) => "node" in bin);
  const systems = nodes.map(({ os, cpu }) => `${os} ${cpu}`);
  expect(systems.sort()).toEqual(["darwin arm64", "darwin x64", "linux arm64", "linux x64"]);
  expect(new Set(nodes.map(({ version }) => version)).size).toBe(1);
});
