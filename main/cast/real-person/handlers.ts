import { failure, messageOf } from "../../../common/result.ts";
import { answering, handlers } from "../../handlers.ts";
import type { Studio } from "../../studio.ts";
import { keepingAnswer } from "../unfinished.ts";
import { createRealPerson } from "./create.ts";
import { takeNewPortraits } from "./new-portraits.ts";

/** Somebody's photos and words turned into an actor. */
export function realPersonHandlers(studio: Studio) {
  return handlers({
    "actor:create-real-person": ({ keepAs, ...person }, request) =>
      keepingAnswer(studio, keepAs, async () => {
        try {
          return { success: true, actor: await createRealPerson(studio, person, request) };
        } catch (error) {
          console.error("[actor:create-real-person] Fatal error:", error);
          const message = messageOf(error) || "Something went wrong";
          request.push("actor:creation-progress", { phase: "error", message });
          return failure(error);
        }
      }),
    "actor:rerender-images": ({ keepAs, ...wanted }, request) =>
      keepingAnswer(studio, keepAs, () =>
        answering("[actor:rerender-images] Fatal error:", () => takeNewPortraits(studio, wanted, request)),
      ),
  });
}
