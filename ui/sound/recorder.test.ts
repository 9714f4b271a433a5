import { afterAll, expect, test, vi } from "vitest";
import { createRecorder } from "./recorder.ts";

afterAll(() => vi.unstubAllGlobals());

test("a microphone that opens after its user has left is closed again", async () => {
  const microphone = Promise.withResolvers<unknown>();
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia: () => microphone.promise } });
  const recorder = createRecorder();
  const starting = recorder.start();
  recorder.reset();
  const stop = vi.fn();
  microphone.resolve({ getTracks: () => [{ stop }] });
  await starting;
  expect(stop).toHaveBeenCalledOnce();
  expect(recorder.recording.getState().phase).toBe("idle");
});
