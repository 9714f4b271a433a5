import { failure, messageOf } from "../../../common/result.ts";
import { answering, handlers } from "../../handlers.ts";
import type { Studio } from "../../studio.ts";
import { createRealPerson } from "./create.ts";
import { takeNewPortraits } from "./new-portraits.ts";

/** Somebody's photos and words turned into an actor. */
export function realPersonHandlers(studio: Studio) {
  return handlers({
    async "actor:create-real-person"(person, request) {
      try {
        return { success: true, actor: await createRealPerson(studio, person, request) };
      } catch (error) {
        console.error("[actor:create-real-person] Fatal error:", error);
        const message = messageOf(error) || "Something went wrong";
        request.push("actor:creation-progress", { phase: "error", message });
        return failure(error);
      }
    },
    "actor:rerender-images": (wanted, request) =>
      answering("[actor:rerender-images] Fatal error:", () => takeNewPortraits(studio, wanted, request)),
  });
}
