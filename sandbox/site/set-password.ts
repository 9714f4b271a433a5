import type { Answer } from "../service.ts";
import type { SandboxSettings } from "../settings.ts";
import { page } from "./page.ts";

/** Ends a password reset. The link in the mail leaves the session behind the address's "#". */
export function setPasswordPage({ BACKEND_URL, BACKEND_PUBLISHABLE_KEY }: SandboxSettings): Answer {
  return page(
    "Set a new password",
    `<form>
<label>New password <input name="password" type="password" minlength="8" autocomplete="new-password" required autofocus></label>
<button>Save</button>
</form>
<p role="status"></p>
<script type="module">
const token = new URLSearchParams(location.hash.slice(1)).get("access_token");
const form = document.querySelector("form");
const status = document.querySelector("[role=status]");
if (!token) {
  form.hidden = true;
  status.textContent = "Open this page from the link in your mail.";
}
form.addEventListener("submit", async (event) => {
  event.preventDefault();
  const response = await fetch("${BACKEND_URL}/auth/v1/user", {
    method: "PUT",
    headers: { apikey: "${BACKEND_PUBLISHABLE_KEY}", authorization: "Bearer " + token, "content-type": "application/json" },
    body: JSON.stringify({ password: form.password.value }),
  });
  form.hidden = response.ok;
  status.textContent = response.ok
    ? "Your new password is set. Go back to the studio and sign in."
    : (await response.json()).msg;
});
</script>`,
  );
}
