import { once } from "node:events";
import fs from "node:fs";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { createInterface } from "node:readline";
import tls from "node:tls";

/** Valid for "localhost" until 2120, and signed by nobody. */
export const certificate = fs.readFileSync(path.join(import.meta.dirname, "localhost.pem"), "utf8");

/** One mailbox that can be read, and no more of IMAP than that takes. `null` stands for a message whose text the
 *  server has lost. */
export async function startImapServer(login: { user: string; password: string }) {
  const messages: (string | null)[] = [];
  const commands: string[] = [];
  const server = tls.createServer({ key: certificate, cert: certificate }, (socket) => {
    const say = (line: string) => socket.write(`${line}\r\n`);
    socket.on("error", () => {});
    say("* OK [CAPABILITY IMAP4rev1] ready");
    createInterface({ input: socket }).on("line", (line) => {
      const [tag, name = "", ...rest] = line.split(" ");
      const command = name === "UID" ? `UID ${rest.shift()}` : name;
      commands.push([command, ...rest].join(" "));
      if (command === "LOGIN" && rest.join(" ") !== `"${login.user}" "${login.password}"`) {
        return say(`${tag} NO [AUTHENTICATIONFAILED] Wrong name or password`);
      }
      if (command === "LIST") say('* LIST () "/" "INBOX"');
      if (command === "EXAMINE") {
        say(`* ${messages.length} EXISTS`);
        say("* OK [UIDVALIDITY 1] valid");
      }
      if (command === "FETCH") {
        const [first = 0, last = first] = (rest[0] ?? "").split(":").map(Number);
        for (let number = first; number <= last; number++) {
          const text = messages[number - 1];
          const body = text == null ? "NIL" : `{${Buffer.byteLength(text)}}\r\n${text}`;
          say(`* ${number} FETCH (UID ${1000 + number} BODY[] ${body})`);
        }
      }
      say(`${tag} OK done`);
    });
  });
  await once(server.listen(0), "listening");
  return {
    port: (server.address() as AddressInfo).port,
    /** Oldest first. */
    messages,
    commands,
    stop: () => void server.close(),
  };
}
