import { format } from "node:util";
import { beforeEach, vi } from "vitest";

/** What the studio prints, a line each, anew for each test of the file. */
export function printedLines(): string[] {
  const lines: string[] = [];
  beforeEach(() => {
    lines.length = 0;
    for (const level of ["log", "warn", "error"] as const) {
      vi.spyOn(console, level).mockImplementation((...words) => void lines.push(format(...words)));
    }
  });
  return lines;
}
