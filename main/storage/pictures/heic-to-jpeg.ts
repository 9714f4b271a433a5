/** A program: node heic-to-jpeg.ts <photo.heic> <picture.jpg> */
import fs from "node:fs";
import convert from "heic-convert";

const [source = "", target = ""] = process.argv.slice(2);
fs.writeFileSync(target, await convert({ buffer: fs.readFileSync(source), format: "JPEG" }));
