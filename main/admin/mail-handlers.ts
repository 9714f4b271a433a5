import { failure, messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";

/** The support mailbox, for an administrator on a machine that is set up for it. Everybody else is spared the
 *  loading of the mail libraries: they would take as long as the rest of the studio. */
export function adminMailHandlers(studio: Studio) {
  return handlers({
    async "admin:get-emails"() {
      try {
        const { fetchAdminInbox } = await import("./inbox.ts");
        return { success: true, emails: await fetchAdminInbox(studio) };
      } catch (error) {
        console.error("[admin] get-emails error:", messageOf(error));
        return { ...failure(error), emails: [] };
      }
    },
    async "admin:send-reply"(reply) {
      try {
        const { sendAdminReply } = await import("./reply.ts");
        await sendAdminReply(studio, reply);
        return { success: true };
      } catch (error) {
        console.error("[admin] send-reply error:", messageOf(error));
        return failure(error);
      }
    },
    async "admin:send-reminder"(reminder) {
      try {
        const { sendAdminReminder } = await import("./reminder.ts");
        await sendAdminReminder(studio, reminder);
        return { success: true };
      } catch (error) {
        console.error("[admin] send-reminder error:", messageOf(error));
        return failure(error);
      }
    },
  });
}
