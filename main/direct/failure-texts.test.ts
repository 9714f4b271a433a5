import { expect, test } from "vitest";
import { BrokenOffError } from "../services/video-render.ts";
import { describeRenderError, textsOfFailure } from "./failure-texts.ts";

test.each([
  ["partner_validation_failed: status=422", /likeness filter .* switch it to Kling 3/, /Switch this scene/],
  ["Download failed: HTTP 422", /couldn't download .* no need to film it again\.$/, /^Couldn't download/],
  ["It failed (422)", /content filter blocked this scene/, /content filter\. Adjust/],
  ["HTTP 4225", /^HTTP 4225$/, /^HTTP 4225$/],
  ["status=401", /couldn’t be authorized\. Sign out/, /not authorized\. Sign out/],
  ["The token has expired", /^The token has expired$/, /./],
  ["Token expired", /^Your session expired/, /./],
  ["Quota exceeded", /throttled this render\. Give/, /render throttled\. Wait/],
  ["a corrupt take", /retry didn’t clear it/, /corrupted segment/],
  ["", /^Unexpected render error$/, /^Unknown error$/],
  ["x".repeat(200), /^x{200}$/, /^x{80}$/],
])("%s is explained", (message, inApp, notification) => {
  const texts = describeRenderError(message);
  expect(texts.inApp).toMatch(inApp);
  expect(texts.notification).toMatch(notification);
});

test("which part of the studio failed is for the log", () => {
  const error = new Error("[veo] [kling/long-form] chunk 1/2 failed after 3 attempts — [sic]");
  expect(textsOfFailure(error).inApp).toBe("Chunk 1/2 failed after 3 attempts — [sic]");
});

test("who paid for the first part of a scene hears that it is there", () => {
  const error = new BrokenOffError(new Error("status=429"), "scene2_take_1.mp4");
  expect(textsOfFailure(error).inApp).toMatch(
    /ACTION again\. What was filmed before that is kept as a take\.$/,
  );
});
