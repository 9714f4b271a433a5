import { afterAll, vi } from "vitest";

/** Files that run in one process find it as it was. */
afterAll(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.useRealTimers();
});
