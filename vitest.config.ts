import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";

/** These wait for services most of the time. Begun last, they alone would be waited for. */
class PatientOnesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isPatient = ({ moduleId }: TestSpecification) => Number(moduleId.includes("/test/paid-in-"));
    return (await super.sort(files)).toSorted((one, other) => isPatient(other) - isPatient(one));
  }
}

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
    sequence: { sequencer: PatientOnesFirst },
  },
});
