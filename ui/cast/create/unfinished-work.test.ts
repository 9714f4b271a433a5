import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { openFakeWindow } from "../../../test/fake-window.ts";
import { formNow } from "./actor-form.ts";
import { type CreationMethod, creationAt, creationsAt, endCreation } from "./creation.ts";
import { beginWithOtherWords, endWithOtherWords, holdsWork } from "./unfinished-work.ts";

beforeEach(() => {
  openFakeWindow();
  creationsAt("board").forEach(endCreation);
});
afterAll(() => vi.unstubAllGlobals());

function enter(method: CreationMethod) {
  const creation = creationAt("board", { method });
  beginWithOtherWords(creation);
  return creation;
}
const unfinished = () => creationsAt("board").map(({ method }) => method);

test("finishing one actor leaves the others as they are", () => {
  const dana = enter("real-person");
  dana.typed.setState({ name: "Dana" });
  dana.person.setState({ photos: ["/dana.jpg", null, null, null, null] });
  const ada = enter("describe");
  expect(formNow(ada).name).toBe("");
  ada.typed.setState({ name: "Ada" });
  endWithOtherWords(enter("random"));
  expect(unfinished()).toEqual(["real-person", "describe"]);
  endWithOtherWords(ada);
  expect([unfinished(), formNow(enter("real-person")).name]).toEqual([["real-person"], "Dana"]);
});

test("another way begins with what was typed, also when that was changed since, and takes it along to the end", () => {
  const described = enter("describe");
  described.typed.setState({ name: "Ada" });
  expect([formNow(enter("real-person")).name, holdsWork(enter("real-person"))]).toEqual(["Ada", false]);
  enter("describe").typed.setState({ name: "Ada L.", description: "A pianist." });
  const person = enter("real-person");
  expect(formNow(person)).toMatchObject({ name: "Ada L.", description: "A pianist." });
  endWithOtherWords(person);
  expect(unfinished()).toEqual([]);
});

test("words that the finished actor doesn't have stay", () => {
  const ada = enter("describe");
  ada.typed.setState({ name: "Ada", description: "A pianist." });
  const dana = enter("real-person");
  dana.typed.setState({ name: "Dana" });
  endWithOtherWords(dana);
  expect(formNow(enter("describe"))).toMatchObject({ name: "Ada", description: "A pianist." });
});
