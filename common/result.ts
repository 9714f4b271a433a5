/** What a bridge request answers: success with its own fields, or a reason. */
export type Result<Fields extends object = object> = ({ success: true } & Fields) | Failure;

export interface Failure {
  success: false;
  /** Absent when the user dismissed a dialog (`canceled`), and in the few answers that give no reason. */
  error?: string;
  /** For whoever tells it in words of its own. */
  kind?: FailureKind;
  canceled?: boolean;
  /** The film that is meant, when the user chose it in a dialog. */
  projectPath?: string;
}

export type FailureKind =
  | "disk full"
  | "not writable"
  /** The system wants to be told first that the studio may. */
  | "not allowed"
  | "name too long"
  | "too many files"
  | "out of reach"
  | "unreadable document"
  | "no film"
  | "linked folder"
  | "no open film"
  | "missing file";

/** An error of which the answer tells the kind. */
export class FilmError extends Error {
  readonly kind: FailureKind;

  constructor(kind: FailureKind, message: string, options?: ErrorOptions) {
    super(message, options);
    this.kind = kind;
  }
}

/** Some answers tell by their fields alone whether all went well. */
export function asResult<Fields extends object>(answer: Fields | { error: string }): Result<Fields> {
  if ("success" in answer) return answer as Result<Fields>;
  return "error" in answer ? { success: false, error: answer.error } : { success: true, ...answer };
}

export function failure(error: unknown): Failure {
  const kind = error instanceof FilmError ? error.kind : kindOfCode(error);
  return { success: false, error: messageOf(error), ...(kind && { kind }) };
}

/** Errors of the system's files have a code. */
function kindOfCode(error: unknown): FailureKind | undefined {
  const { code, errno } = Object(error) as { code?: unknown; errno?: unknown };
  if (typeof code !== "string" || typeof errno !== "number") return undefined;
  return kindsByCode[code] ?? "out of reach";
}

const kindsByCode: Record<string, FailureKind> = {
  ENOSPC: "disk full",
  EDQUOT: "disk full",
  EACCES: "not writable",
  EROFS: "not writable",
  EPERM: "not allowed",
  ENAMETOOLONG: "name too long",
  EMFILE: "too many files",
  ENFILE: "too many files",
};

/** An error's words for the user, without the tag in front that tells the log which part of the studio failed. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/^(?:\[[a-z][a-z0-9/:-]*\]\s*)+(.?)/, (_, first: string) => first.toUpperCase());
}
