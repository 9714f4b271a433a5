import { fileIn, text } from "./inputs.ts";
import type { Model } from "./models.ts";
import { Refusal, requireFields } from "./refusals.ts";

/** Answers with a weights file that says what it was trained on and holds a single layer. */
export const trainer: Model = {
  nothing: {},
  check: (input) => requireFields(input, "images_data_url"),
  async make(input, _seed, sandbox) {
    const archive = (await fileIn(input, "images_data_url", sandbox))!;
    if (Buffer.from(archive).toString("latin1", 0, 2) !== "PK") {
      const loc = ["body", "images_data_url"];
      throw new Refusal([{ type: "value_error", loc, msg: "The archive is not a zip file" }]);
    }
    const weights = new Uint8Array(4096);
    const header = JSON.stringify({
      __metadata__: { trigger_word: text(input.trigger_word), steps: String(input.steps ?? 1000) },
      "lora.weight": { dtype: "F32", shape: [1024], data_offsets: [0, weights.length] },
    });
    const length = Buffer.alloc(8);
    length.writeBigUInt64LE(BigInt(Buffer.byteLength(header)));
    const file = Buffer.concat([length, Buffer.from(header), weights]);
    return { diffusers_lora_file: { url: sandbox.publish(file, "safetensors"), file_size: file.length } };
  },
};
