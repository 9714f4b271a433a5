import type { Sandbox } from "../service.ts";
import type { Input } from "./models.ts";

interface Detail {
  type: string;
  loc: (string | number)[];
  msg: string;
}

/** A job that the model won't do. */
export class Refusal extends Error {
  status: number;
  body: object;

  constructor(body: Detail[] | object, status = 422) {
    super("The model refused.");
    this.status = status;
    this.body = Array.isArray(body) ? { detail: body } : body;
  }
}

export function requireFields(input: Input, ...names: string[]): void {
  const missing = names.filter((name) => name.split("|").every((either) => isEmpty(input[either])));
  if (missing.length === 0) return;
  throw new Refusal(
    missing.map((name) => ({ type: "missing", loc: ["body", name.split("|")[0]!], msg: "Field required" })),
  );
}

export function checkValue(input: Input, field: string, known: string[] | undefined): void {
  const value = input[field];
  // A length as a number is refused by most of them.
  if (value === undefined || (known ? known.includes(value as string) : typeof value === "string")) return;
  const msg = `Input should be ${(known ?? ["a text"]).join(", ")}`;
  throw new Refusal([{ type: "literal_error", loc: ["body", field], msg }]);
}

export function checkLength(input: Input, field: string, most: number): void {
  const value = input[field];
  if (typeof value !== "string" || value.length <= most) return;
  const msg = `String should have at most ${most} characters`;
  throw new Refusal([{ type: "string_too_long", loc: ["body", field], msg }]);
}

function isEmpty(value: unknown): boolean {
  return (
    value === undefined || value === null || value === "" || (Array.isArray(value) && value.length === 0)
  );
}

/** The model's filter speaks up, or the host loses its patience, because a test wants it to. */
export function refusalBySwitch(
  endpoint: string,
  input: Input,
  { takeSwitch }: Sandbox,
): Refusal | undefined {
  const images = ["image_urls", "image_url", "start_image_url", "video_url"].find(
    (name) => !isEmpty(input[name]),
  );
  const loc = ["body", images ?? "prompt"];
  const content = takeSwitch("content-refusal", endpoint);
  if (content) {
    const msg = "The content could not be processed because it was flagged by a content checker.";
    return new Refusal(
      (content.body as object) ?? [{ type: "content_policy_violation", loc, msg }],
      content.status,
    );
  }
  if (takeSwitch("given-up", endpoint)) {
    return new Refusal({ detail: "The request took too long.", error_type: "request_timeout" }, 504);
  }
  const likeness = takeSwitch("likeness-refusal", endpoint);
  if (!likeness) return undefined;
  const msg = "Partner validation failed: the input may contain likeness of a real person.";
  return new Refusal(
    (likeness.body as object) ?? [{ type: "partner_validation_failed", loc, msg }],
    likeness.status,
  );
}
