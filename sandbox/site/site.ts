import { readMail } from "../mailbox.ts";
import type { Sandbox, Service } from "../service.ts";
import { adminPage } from "./admin.ts";
import { escapeHtml, page } from "./page.ts";
import { setPasswordPage } from "./set-password.ts";

/** The maker's web pages that the studio and its mails lead to. */
export const site: Service = (call, sandbox) => {
  switch (call.path) {
    case "/":
      return frontPage(sandbox);
    case "/set-password.html":
      return setPasswordPage(sandbox.settings);
    case "/admin.html":
      return adminPage(sandbox.settings);
    default:
      return {
        ...page(
          "There is no such page",
          `<p><a href="${sandbox.settings.SITE_URL}/">To the first page</a></p>`,
        ),
        status: 404,
      };
  }
};

function frontPage({ settings }: Sandbox) {
  const letters = readMail().map(
    ({ to, subject, text, link, time }) => `<article>
<h2>${escapeHtml(subject)}</h2>
<p>To ${escapeHtml(to)}, ${time.toLocaleTimeString("en-GB")}</p>
<p class="words">${escapeHtml(text)}</p>
${link ? `<a href="${escapeHtml(link)}">Open the link</a>` : ""}
</article>`,
  );
  return page(
    "The studio's sandbox",
    `<p>Here run stand-ins for every service the studio needs. Nothing you do with them leaves this computer or costs
anything. Create an account in the studio with any address; one that begins with <b>admin@</b> may also open the
<a href="${settings.SITE_URL}/admin.html">admin page</a>.</p>
<h2>Mail</h2>
${letters.join("\n") || "<p>None yet. Invitations and password links arrive here.</p>"}`,
  );
}
