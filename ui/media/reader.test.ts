import { beforeEach, expect, test, vi } from "vitest";
import { createReader } from "./reader.ts";

beforeEach(() => {
  vi.useFakeTimers();
});

/** A reader whose files are read one by one, when the test says so. */
function slowReader(rank = 1) {
  const reading = new Map<string, PromiseWithResolvers<string>>();
  const reader = createReader<string>(
    (path) => {
      reading.set(path, Promise.withResolvers());
      return reading.get(path)!.promise;
    },
    { rank },
  );
  const finish = async (path: string, value = path) => {
    reading.get(path)!.resolve(value);
    await vi.advanceTimersByTimeAsync(0);
  };
  return { reader, reading, finish };
}

test("a file is read once for all that ask, and one file at a time", async () => {
  const { reader, reading, finish } = slowReader();
  const told: string[] = [];
  const tell = (who: string) => (value: string | null) => told.push(`${who} ${value}`);
  reader.ask("a", tell("first"));
  reader.ask("a", tell("second"));
  reader.ask("b", tell("third"));
  expect([...reading.keys()]).toEqual(["a"]);
  await finish("a");
  expect([...reading.keys()]).toEqual(["a", "b"]);
  reader.ask("a", tell("late"));
  expect(told).toEqual(["first a", "second a", "late a"]);
  reading.get("b")!.reject(new Error("It is broken."));
  await vi.advanceTimersByTimeAsync(0);
  expect([told.at(-1), reader.known("b")]).toEqual(["third null", undefined]);
  // Its disk is back.
  reader.ask("b", tell("fourth"));
  await finish("b");
  expect([told.at(-1), reader.known("b")]).toEqual(["fourth b", "b"]);
});

test("a file that never loads holds up nobody for long", async () => {
  const { reader, reading, finish } = slowReader();
  const told: (string | null)[] = [];
  for (const path of ["dead", "good"]) reader.ask(path, (value) => told.push(value));
  await vi.advanceTimersByTimeAsync(5000);
  await finish("good");
  expect(told).toEqual(["good"]);
  await finish("dead");
  expect([...reading.keys(), ...told]).toEqual(["dead", "good", "good", "dead"]);
});

test("what nobody waits for any more is not read, and what is quick comes first", async () => {
  const strips = slowReader(4);
  const lengths = slowReader(1);
  strips.reader.ask("now", () => {});
  const takeBack = strips.reader.ask("gone", () => {});
  strips.reader.ask("later", () => {});
  lengths.reader.ask("quick", () => {});
  takeBack();
  await strips.finish("now");
  expect([...strips.reading.keys(), ...lengths.reading.keys()]).toEqual(["now", "quick"]);
  await lengths.finish("quick");
  expect([...strips.reading.keys()]).toEqual(["now", "later"]);
  strips.reader.ask("gone", () => {});
  await strips.finish("later");
  expect([...strips.reading.keys()]).toEqual(["now", "later", "gone"]);
});
