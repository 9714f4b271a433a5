declare module "heic-convert" {
  export default function convert(photo: { buffer: Uint8Array; format: "JPEG" | "PNG" }): Promise<Uint8Array>;
}
