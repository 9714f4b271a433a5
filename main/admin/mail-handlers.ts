import { failure, messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { fetchAdminInbox } from "./inbox.ts";
import { sendAdminReminder } from "./reminder.ts";
import { sendAdminReply } from "./reply.ts";

/** The support mailbox, for an administrator on a machine that is set up for it. */
export function adminMailHandlers(studio: Studio) {
  return handlers({
    async "admin:get-emails"() {
      try {
        return { success: true, emails: await fetchAdminInbox(studio) };
      } catch (error) {
        console.error("[admin] get-emails error:", messageOf(error));
        return { ...failure(error), emails: [] };
      }
    },
    async "admin:send-reply"(reply) {
      try {
        await sendAdminReply(studio, reply);
        return { success: true };
      } catch (error) {
        console.error("[admin] send-reply error:", messageOf(error));
        return failure(error);
      }
    },
    async "admin:send-reminder"(reminder) {
      try {
        await sendAdminReminder(studio, reminder);
        return { success: true };
      } catch (error) {
        console.error("[admin] send-reminder error:", messageOf(error));
        return failure(error);
      }
    },
  });
}
