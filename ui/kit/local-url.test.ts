import { expect, test } from "vitest";
import { localUrl } from "./local-url.ts";

test("addresses of files on the disk", () => {
  const addresses: [string, string][] = [
    ["/Users/me/My Film/Takes/a.mp4", "/local/Users/me/My%20Film/Takes/a.mp4"],
    ["/films/Who's There?/50% Off #2.png", "/local/films/Who's%20There%3F/50%25%20Off%20%232.png"],
    ["local:///films/Was?.png", "/local/films/Was%3F.png"],
    ["local:///films/a.png?t=1700000000000", "/local/films/a.png?t=1700000000000"],
    ["data:image/png;base64,AA/BB", "data:image/png;base64,AA/BB"],
    ["blob:http://studio.localhost/1", "blob:http://studio.localhost/1"],
    ["https://host/a b.png", "https://host/a b.png"],
  ];
  for (const [path, address] of addresses) expect(localUrl(path)).toBe(address);
});

test("a new version is asked for in the query, in place of an older one", () => {
  expect(localUrl("/a.png", 3)).toBe("/local/a.png?t=3");
  expect(localUrl("local:///a.png?t=2", 3)).toBe("/local/a.png?t=3");
});
