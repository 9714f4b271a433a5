import { expect, test } from "vitest";
import { withOwnVoice } from "../voice/sample-clones.ts";
import { galleryOf } from "./photos-overlay.tsx";
import { samplesOf, withSample } from "./voice-samples-overlay.tsx";

test("no picture and no recording is listed twice", () => {
  const picture = (type: string, path = `/${type}.png`) => ({ type, path });
  const views = [picture("headshot", "/copy.png"), picture("back_view"), picture("photo_17")];
  const gallery = galleryOf({ id: "a", name: "Ada", headshotPath: "/photo_17.png", generatedImages: views });
  expect(gallery.map(({ label }) => label)).toEqual(["Headshot", "Back View"]);
  expect(galleryOf({ id: "a", name: "Ada", generatedImages: views })).toHaveLength(3);

  const voice = {
    voiceSamplePath: "/a.mp3",
    voiceReferences: ["/a.mp3", { audioPath: "/b.mp3" }, "/b.mp3", {}],
  };
  expect(samplesOf({ id: "a", name: "Ada", ...voice })).toEqual([
    { name: "Original Recording", path: "/a.mp3" },
    { name: "Sample 1", path: "/b.mp3" },
  ]);
  const [designed] = samplesOf({ id: "a", name: "Ada", ...voice, voiceSource: "designed" });
  expect(designed?.name).toBe("Designed Voice");
});

test("the first recording stays the original, and each new one is listed", () => {
  const dana = { id: "a", name: "Dana" };
  expect(withSample(dana, "/1.wav")).toEqual({ voiceSamplePath: "/1.wav" });
  const recorded = {
    ...dana,
    voiceSamplePath: "/1.wav",
    voiceReferences: ["/2.wav"],
    voiceSource: "cloned" as const,
  };
  expect([withSample(recorded, "/3.wav"), withSample(recorded, "/2.wav")]).toEqual([
    { voiceReferences: ["/2.wav", "/3.wav"] },
    {},
  ]);
  expect(withOwnVoice(recorded, "/3.wav")).toEqual({ voiceSource: "cloned" });
  const designed = { ...recorded, voiceSource: "designed" as const };
  expect(withOwnVoice(designed, "/2.wav")).toMatchObject({ voiceSamplePath: "/2.wav", voiceReferences: [] });
});
