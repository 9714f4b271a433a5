import { isPicture } from "../media/is-picture.ts";
import type { Sandbox } from "../service.ts";
import type { Input } from "./models.ts";
import { Refusal } from "./refusals.ts";

export function text(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** Every file that these fields name, in their order. An address that leads nowhere is refused, as it is by a host that
 *  has to download it, and so is a picture that can't be read. */
export async function filesIn(input: Input, names: string[], sandbox: Sandbox): Promise<Uint8Array[]> {
  const addresses = names.flatMap((name) =>
    [input[name] ?? []].flat().map((url, i) => ({ name, i, url: text(url) })),
  );
  return Promise.all(
    addresses.map(async ({ name, i, url }) => {
      const file = await sandbox.fetchFile(url);
      const loc = ["body", name, i];
      if (!file?.length) {
        throw new Refusal([{ type: "file_download_error", loc, msg: `Failed to download ${url}` }]);
      }
      if (/image_urls?$/.test(name) && !(await isPicture(file))) {
        throw new Refusal([{ type: "image_load_error", loc, msg: "Failed to load the image" }]);
      }
      return file;
    }),
  );
}

export async function fileIn(input: Input, name: string, sandbox: Sandbox): Promise<Uint8Array | undefined> {
  return (await filesIn(input, [name], sandbox))[0];
}
