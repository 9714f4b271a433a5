import { expect, test } from "vitest";
import { galleryOf } from "./photos-overlay.tsx";
import { referencesWith, samplesOf } from "./voice-samples-overlay.tsx";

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
  const kept = referencesWith({ id: "a", name: "Ada", voiceSamplePath: "/own.wav" }, "/clone.mp3");
  expect(kept).toEqual(["/own.wav", "/clone.mp3"]);
});
