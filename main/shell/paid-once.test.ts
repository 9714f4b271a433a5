import { expect, test, vi } from "vitest";
import { rememberOrders } from "./paid-once.ts";

test("an order is carried out once, and only the first request for it orders anything", async () => {
  const paidOnce = rememberOrders();
  const paint = vi.fn(async () => ({ success: true, imagePath: "/quay.jpg" }));
  const first = paidOnce({ order: "one" }, paint);
  expect(await paidOnce({ order: "one", isRepeat: true }, paint)).toBe(await first);
  expect(await paidOnce({ order: "of an earlier run", isRepeat: true }, paint)).toMatchObject({
    success: false,
    error: expect.stringContaining("closed"),
  });
  expect(paint).toHaveBeenCalledTimes(1);

  // All other requests are served each time.
  await Promise.all([paidOnce(undefined, paint), paidOnce({ projectPath: null }, paint)]);
  expect(paint).toHaveBeenCalledTimes(3);
});
