import type { Answer } from "../service.ts";

/** One look for everything that the sandbox shows in a browser. `content` is HTML. */
export function page(title: string, content: string): Answer {
  const body = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>${style}</style>
<main>
<h1>${escapeHtml(title)}</h1>
${content}
</main>
</html>`;
  return { headers: { "content-type": "text/html; charset=utf-8" }, body };
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
}

const style = `
:root { color-scheme: dark; font: 15px/1.5 system-ui, sans-serif; background: #1a1a2e; color: #eceaf4; }
body { margin: 0; display: grid; justify-items: center; padding: 10vh 24px; }
main { width: min(100%, 560px); }
h1 { font-size: 22px; margin: 0 0 16px; }
h2 { font-size: 15px; margin: 32px 0 8px; }
article h2 { margin: 0; }
p { color: #a9a6bf; margin: 8px 0; }
a { color: #f5c518; }
form, article { background: #212138; border: 1px solid #ffffff14; border-radius: 10px; padding: 16px; margin: 16px 0; }
form, label { display: grid; gap: 8px; }
input, textarea { font: inherit; color: inherit; background: #12121f; border: 1px solid #ffffff29; border-radius: 6px;
  padding: 8px 12px; }
button { font: inherit; font-weight: 600; color: #1b1600; background: #f5c518; border: 0; border-radius: 6px;
  padding: 8px 16px; cursor: pointer; justify-self: start; }
:focus-visible { outline: 2px solid #f5c518; outline-offset: 2px; }
[hidden] { display: none; }
.words { white-space: pre-wrap; overflow-wrap: anywhere; color: #eceaf4; }
`;
