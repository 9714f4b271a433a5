/*
 * Checks that a section's typed name and its folder lead to each other.
 */
import { expect, test } from "vitest";
import { isPathSegment } from "../../../common/path-segments.ts";
import { ownSectionId, ownSectionsAmong } from "./own-sections.ts";

test("a section's folder is found again by its name, and one from another computer is called after it", () => {
  expect(ownSectionId(" Set  Dressing ")).toBe("custom-set-dressing");
  expect(ownSectionId("AC\\DC / Live")).toSatisfy(isPathSegment);
  // Nothing has been kept here, so both labels come from the folders, which are sorted; "props" is
  // left out because it lacks the prefix.
  const sections = ownSectionsAmong(["props", "custom-vehicles", "custom-set-dressing"]);
  expect(sections.map(({ key, label }) => [key, label])).toEqual([
    ["custom-set-dressing", "Set Dressing"],
    ["custom-vehicles", "Vehicles"],
  ]);
});
