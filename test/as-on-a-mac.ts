// Loaded before a studio, it has that believe that it runs on a Mac: `npx node --import test/as-on-a-mac.ts main/start.ts`.
// `sharp` must have found its own program before.
import "sharp";

Object.defineProperty(process, "platform", { value: "darwin" });
