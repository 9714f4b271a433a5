import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["**/*.test.ts", "**/*.test.tsx"],
    exclude: ["node_modules/**", "dist/**"],
    environment: "node",
    // Tests make real films, and a busy machine takes its time: only one that hangs meets these limits.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    // What a test that passed has printed helps nobody.
    silent: "passed-only",
    globalSetup: "./test/set-up.ts",
  },
});
