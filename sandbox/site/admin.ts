import type { Answer } from "../service.ts";
import type { SandboxSettings } from "../settings.ts";
import { page } from "./page.ts";

/** Where feedback is answered and the director's message is written. It works through the backend's tables with the
 *  signed-in administrator's own rights. */
export function adminPage({ BACKEND_URL, BACKEND_PUBLISHABLE_KEY }: SandboxSettings): Answer {
  return page(
    "Admin",
    `<form id="sign-in">
<label>Email <input name="email" type="email" placeholder="admin@example.com" required autofocus></label>
<label>Password <input name="password" type="password" autocomplete="current-password" required></label>
<button>Sign in</button>
</form>
<form id="memo" hidden>
<label>From the director <textarea name="value" rows="5"></textarea></label>
<button>Publish</button>
</form>
<section id="feedback"></section>
<p role="status"></p>
<template>
<form>
<p data-from></p>
<p class="words" data-message></p>
<label>Reply <textarea name="reply" rows="3" required></textarea></label>
<button>Send reply</button>
</form>
</template>
<script type="module">
const [signIn, memo, feedback] = ["sign-in", "memo", "feedback"].map((id) => document.getElementById(id));
const status = document.querySelector("[role=status]");
let token = "";

async function call(path, method = "GET", body, prefer = "") {
  const response = await fetch("${BACKEND_URL}" + path, {
    method,
    headers: {
      apikey: "${BACKEND_PUBLISHABLE_KEY}",
      "content-type": "application/json",
      ...(token && { authorization: "Bearer " + token }),
      ...(prefer && { prefer }),
    },
    body: body && JSON.stringify(body),
  });
  const text = await response.text();
  const answer = text ? JSON.parse(text) : null;
  if (!response.ok) throw new Error(answer?.msg ?? answer?.message ?? "Error " + response.status);
  return answer;
}

/** Runs a form's work and says how it ended. */
function onSubmit(form, work) {
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    try {
      status.textContent = await work();
    } catch (error) {
      status.textContent = error.message;
    }
  });
}

onSubmit(signIn, async () => {
  const { email, password } = Object.fromEntries(new FormData(signIn));
  token = (await call("/auth/v1/token?grant_type=password", "POST", { email, password })).access_token;
  const admins = await call("/rest/v1/admin_emails?select=id&email=eq." + encodeURIComponent(email.toLowerCase()));
  if (admins.length === 0) throw new Error("This account is not an administrator's.");
  signIn.hidden = true;
  memo.hidden = false;
  const [setting] = await call("/rest/v1/admin_settings?select=value&key=eq.director_message");
  memo.value.value = setting?.value ?? "";
  const messages = await call("/rest/v1/beta_feedback?order=created_at.desc");
  feedback.replaceChildren(...messages.map(show));
  return messages.length ? "" : "Nobody has written yet.";
});

onSubmit(memo, async () => {
  const row = { key: "director_message", value: memo.value.value };
  await call("/rest/v1/admin_settings?on_conflict=key", "POST", row, "resolution=merge-duplicates");
  return "Published.";
});

function show(message) {
  const form = document.querySelector("template").content.firstElementChild.cloneNode(true);
  const tags = message.tags?.length ? " · " + message.tags.join(", ") : "";
  form.querySelector("[data-from]").textContent = (message.user_email ?? "Somebody") + tags;
  form.querySelector("[data-message]").textContent = message.message;
  form.reply.value = message.reply ?? "";
  onSubmit(form, async () => {
    const answer = { reply: form.reply.value, replied_at: new Date().toISOString() };
    await call("/rest/v1/beta_feedback?id=eq." + message.id, "PATCH", answer);
    return "Sent.";
  });
  return form;
}
</script>`,
  );
}
