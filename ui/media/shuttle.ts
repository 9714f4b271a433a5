const speeds = [1, 2, 4, 8, 16, 32];

export type ShuttleKey = "j" | "k" | "l";

/** The speed after J, K or L; below 0 the film runs backwards. L doubles the speed of either direction and stays at
 *  the last, J begins at 1 and after the last again, K ends it. */
export function shuttled(speed: number, key: ShuttleKey): number {
  const at = speeds.indexOf(Math.abs(speed));
  if (key === "l") return speeds[Math.min(at + 1, speeds.length - 1)]!;
  if (key === "j") return -(speed < 0 ? (speeds[at + 1] ?? 1) : 1);
  return 1;
}
