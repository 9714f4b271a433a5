/** What a bridge request answers: success with its own fields, or a reason. */
export type Result<Fields extends object = object> = ({ success: true } & Fields) | Failure;

export interface Failure {
  success: false;
  /** Absent when the user dismissed a dialog (`canceled`), and in the few answers that give no reason. */
  error?: string;
  canceled?: boolean;
  /** The studio ended while it was being made. What was ordered already may still come. */
  wasCutOff?: true;
  /** The film that is meant, when the user chose it in a dialog. */
  projectPath?: string;
}

export function failure(error: unknown): Failure {
  return { success: false, error: messageOf(error) };
}

/** An error's words for the user, without the tag in front that tells the log which part of the studio failed. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  return message.replace(/^(?:\[[a-z][a-z0-9/:-]*\]\s*)+(.?)/, (_, first: string) => first.toUpperCase());
}
