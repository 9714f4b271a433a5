import type { StyleEntry } from "./style-entries.ts";

/** What a film is shot on. */
export const filmStocks: Record<"film" | "video", readonly StyleEntry[]> = {
  film: [
    {
      id: "35mm",
      name: "35mm Film",
      description: "classic cinema look — warm tones, fine grain, rich contrast, organic texture",
    },
    {
      id: "16mm",
      name: "16mm Film",
      description: "independent cinema look — heavy grain, slightly desaturated colour, raw and gritty",
    },
    {
      id: "super8",
      name: "Super 8",
      description: "home-movie look — coarse grain, washed-out colour, light leaks, nostalgic warmth",
    },
    {
      id: "imax",
      name: "IMAX 70mm",
      description: "pristine large format — extreme detail, deep focus, minimal grain, epic scale",
    },
    {
      id: "bw",
      name: "Black & White",
      description: "monochrome film — rich tonal range, deep blacks, expressive shadows",
    },
  ],
  video: [
    {
      id: "iphone",
      name: "iPhone",
      description: "modern smartphone video — hyper-sharp, slightly cool colour, no grain",
    },
    {
      id: "redone",
      name: "Red One",
      description: "digital cinema camera — clinical sharpness, wide dynamic range, neutral colour",
    },
    {
      id: "vhs",
      name: "VHS",
      description:
        "retro tape of the 80s and 90s — soft focus, colour bleeding, scan lines, low contrast, warm noise",
    },
    {
      id: "betacam",
      name: "Betacam SP",
      description: "broadcast tape — slightly soft picture, warm colour, early-90s television",
    },
    {
      id: "dv",
      name: "MiniDV",
      description: "2000s small-sensor digital video — compressed, cold tones, consumer camcorder",
    },
    {
      id: "webcam",
      name: "Webcam",
      description: "lo-fi streaming — low resolution, harsh auto-exposure, greenish indoor cast",
    },
  ],
};
