import { expect, test } from "vitest";
import { effectOf, type TakeRecord } from "./takes.ts";

test("takes with an effect are counted within their source, also when that is gone", () => {
  const takes = [undefined, "a", "b", "a"].map(
    (sourceTakeId, i) => ({ id: `${i}`, metadata: { sourceTakeId } }) as TakeRecord,
  );
  expect(takes.map((take) => effectOf(take, takes))).toEqual(["", " · FX 1", " · FX 1", " · FX 2"]);
});
