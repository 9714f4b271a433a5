import type { ReminderRequest } from "../../bridge/contracts/shell.ts";
import type { Studio } from "../studio.ts";

/** Has the backend remind somebody of their invitation. */
export async function sendAdminReminder(
  { env }: Studio,
  { to, name, token }: ReminderRequest,
): Promise<void> {
  const response = await fetch(`${env.BACKEND_URL}/functions/v1/send-invite`, {
    method: "POST",
    headers: {
      Authorization: `Bearer ${env.SUPABASE_SERVICE_ROLE_KEY ?? ""}`,
      "Content-Type": "application/json",
    },
    body: JSON.stringify({ type: "reminder", to, name, inviteToken: token }),
  });
  if (!response.ok) throw new Error((await response.text()) || `The backend answered ${response.status}.`);
}
