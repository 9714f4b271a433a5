import path from "node:path";
import { type Portraits, portraitKinds, type RenderOptions } from "../../../common/cast/real-person.ts";
import { messageOf } from "../../../common/result.ts";
import type { PageRequest } from "../../handlers.ts";
import { keepWhole } from "../../media/media-files.ts";
import { noteInOrder } from "../../order-in-work.ts";
import { makeRoom } from "../../services/claim-job.ts";
import { askImage } from "../../services/gemini/ask.ts";
import type { Studio } from "../../studio.ts";
import { photosIn, readForModel } from "./photos.ts";
import { shotPrompt, shots } from "./shots.ts";

interface Shoot {
  /** The actor's; their photos lie in `references`. */
  folder: string;
  options: RenderOptions;
  hollywoodDescription: string;
  body: string;
  /** What the user reads while nothing is finished yet. */
  opening: string;
  /** Begins the log's lines. */
  tag: string;
}

/** Takes all wanted pictures at once. One that fails is missing from the answer. */
export async function takePortraits(studio: Studio, request: PageRequest, shoot: Shoot): Promise<Portraits> {
  const { folder, options, hollywoodDescription, body, opening, tag } = shoot;
  makeRoom(folder);
  const wanted = portraitKinds.filter((kind) => options[kind]);
  const total = wanted.length;
  let current = 0;
  const tell = (message: string, error?: string) =>
    request.push("actor:creation-progress", { phase: "generating", current, total, message, error });
  tell(opening);

  const photos = await readForModel(photosIn(path.join(folder, "references")));
  const portraits: Portraits = {};
  await Promise.all(
    wanted.map(async (kind) => {
      const { label } = shots[kind];
      const file = path.join(folder, `${kind}.jpg`);
      try {
        const prompt = [{ text: shotPrompt(kind, hollywoodDescription, body) }, ...photos];
        const picture = await askImage(studio, { prompt });
        if (!picture)
          throw new Error("No image came back. The model may have declined the photos or the words.");
        await keepWhole(file, picture);
        portraits[kind] = file;
        noteInOrder({ file });
        console.log(`${tag} ${kind}: ${Math.round(picture.length / 1024)} KB`);
        current++;
        tell(`Generated ${label}`);
      } catch (error) {
        console.error(`${tag} ${kind} failed:`, messageOf(error));
        current++;
        tell(`${label} failed — continuing`, messageOf(error));
      }
    }),
  );
  return portraits;
}
