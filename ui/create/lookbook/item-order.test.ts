import { expect, test } from "vitest";
import { inDisplayOrder, withItemMoved } from "./item-order.ts";

const items = (...names: string[]) => names.map((name) => ({ name }));
const names = (list: { name: string }[]) => list.map(({ name }) => name).join(" ");

test("places stand as the script visits them, other items by name, until the user arranges them", () => {
  const scenes = [{ location: "" }, { location: "DINER" }, { location: "PARK" }];
  const places = items("Park", "Diner", "Attic");
  expect(names(inDisplayOrder(places, "locations", {}, scenes))).toBe("Diner Park Attic");
  expect(names(inDisplayOrder(places, "props", {}, scenes))).toBe("Attic Diner Park");

  const order = { props: ["Gone", "Park"] };
  expect(names(inDisplayOrder(places, "props", order, scenes))).toBe("Park Diner Attic");
});

test("an item takes the place of the one it is dropped on, and other films keep their order", () => {
  const shown = items("A", "B", "C");
  const move = (dragged: string, target: string) =>
    withItemMoved({ props: ["X", "B", "Y"] }, "props", shown, dragged, target).props?.join(" ");
  expect(move("A", "C")).toBe("B C A X Y");
  expect(move("C", "A")).toBe("C A B X Y");
  expect(move("A", "A")).toBe("X B Y");
  expect(move("Z", "A")).toBe("X B Y");
});
