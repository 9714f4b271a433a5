/** What stand-ins make ends with them, and costs nothing. They mark the numbers of their jobs, so that nobody waits for one
 *  afterwards, whoever serves by then. A number without the mark is a real service's, and may be paid for. */
export function playedJob(id: string): string {
  return `${mark}${id}`;
}

export function isPlayedJob(jobId: string): boolean {
  return jobId.startsWith(mark);
}

const mark = "played-";

export const lostPlayedJob =
  "The studio was closed while its stand-in made this. Nothing was charged: try again.";

/** A real service could not open it: stand-ins keep what they make on this machine. */
export function isPlayedFile(url: string): boolean {
  return url.startsWith("http://127.0.0.1:");
}
