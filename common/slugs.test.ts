import { expect, test } from "vitest";
import { screenTestSlug, slugifyName } from "./slugs.ts";

test("names become parts of file names, cut last", () => {
  expect(screenTestSlug("Old Sailor, Act 2")).toBe("old-sailor-act-2");
  expect(screenTestSlug(`${"a".repeat(29)} b`)).toBe(`${"a".repeat(29)}-`);
  expect(slugifyName("The Old Man's Son")).toBe("the-old-man-s-son");
  expect(slugifyName("x".repeat(60))).toHaveLength(40);
  expect(slugifyName("Ada", "actor-custom-17")).toBe("actor-custom-17");
});
