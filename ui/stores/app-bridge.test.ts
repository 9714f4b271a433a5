import { expect, test } from "vitest";
import { appBridge, offerOnAppBridge } from "./app-bridge.ts";

test("a part that leaves the screen late does not silence the one that took its place", () => {
  const first = () => {};
  const second = () => {};
  const withdrawFirst = offerOnAppBridge({ clearScript: first, triggerKestrane: first });
  const withdrawSecond = offerOnAppBridge({ clearScript: second });
  withdrawFirst();
  expect(appBridge).toMatchObject({ clearScript: second, triggerKestrane: null });
  withdrawSecond();
  expect(appBridge.clearScript).toBeNull();
});
