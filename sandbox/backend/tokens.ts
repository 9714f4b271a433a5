import { createHmac, timingSafeEqual } from "node:crypto";

export interface Claims {
  /** The account's id. */
  sub: string;
  /** Seconds since 1970. */
  exp: number;
  [claim: string]: unknown;
}

/** A JSON Web Token, signed with HMAC-SHA256. */
export function signToken(claims: Claims, key: string): string {
  const text = [{ alg: "HS256", typ: "JWT" }, claims].map(encode).join(".");
  return `${text}.${signature(text, key)}`;
}

/** The claims of a token that was signed with this key and has not run out. */
export function readToken(token: string, key: string): Claims | null {
  const [header, payload, given, ...rest] = token.split(".");
  if (!header || !payload || !given || rest.length > 0) return null;
  const right = Buffer.from(signature(`${header}.${payload}`, key));
  const presented = Buffer.from(given);
  if (right.length !== presented.length || !timingSafeEqual(right, presented)) return null;
  const claims = JSON.parse(Buffer.from(payload, "base64url").toString()) as Claims;
  return claims.exp * 1000 > Date.now() ? claims : null;
}

function encode(part: unknown): string {
  return Buffer.from(JSON.stringify(part)).toString("base64url");
}

function signature(text: string, key: string): string {
  return createHmac("sha256", key).update(text).digest("base64url");
}
