import { expect, test } from "vitest";
import { runProgram } from "./run-program.ts";

test("a program gets no input and gives what it wrote", async () => {
  expect(await runProgram("cat", ["-"])).toEqual({ output: "", report: "" });
  expect(await runProgram("sh", ["-c", "echo one; echo two >&2"])).toEqual({
    output: "one\n",
    report: "two\n",
  });
});

test("a program that fails says why, and one that hangs is stopped", async () => {
  await expect(runProgram("sh", ["-c", "echo no such film >&2; exit 3"])).rejects.toMatchObject({
    message: "sh ended with 3: no such film",
    exitCode: 3,
    report: "no such film\n",
  });
  await expect(runProgram("no-such-program", [])).rejects.toThrow("ENOENT");
  await expect(runProgram("sleep", ["30"], { timeLimit: 100 })).rejects.toThrow(
    "sleep was stopped after 0.1",
  );
  const busy = "for part in 1 2 3 4 5; do echo $part; sleep 0.5; done";
  await expect(runProgram("sh", ["-c", busy], { timeLimit: 2000 })).resolves.toBeDefined();
});
