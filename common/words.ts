/** How the studio writes counts, times and sizes, and small repairs to text that somebody else wrote. */

export function oneLine(text = ""): string {
  return text.replace(/\s+/g, " ").trim();
}

/** What to add when the system refuses a file. A Mac asks only once whether the studio may use a folder. */
export function wayToAllow(code: string, onMac: boolean): string {
  if (!onMac || code !== "EPERM") return "";
  return " Allow it in System Settings, Privacy & Security, Files and Folders.";
}

/** "1 shot", "3 shots". */
export function counted(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? "" : "s"}`;
}

/** "Harbour, Train and 7 more". */
export function firstOf(names: readonly string[], most: number): string {
  const more = names.length > most ? ` and ${names.length - most} more` : "";
  return names.slice(0, most).join(", ") + more;
}

/** One after the other, without those that have nothing to say. */
export function sentences(...all: string[]): string {
  return all.filter(Boolean).join(" ");
}

/** The length of a video or a sound, and a place in it: "0:07", "12:30". */
export function clockTime(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds) || 0);
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}

/** "999 B", "1.4 KB", "15.3 MB". */
export function fileSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const units = ["KB", "MB", "GB", "TB"];
  const step = Math.min(Math.floor(Math.log2(bytes) / 10), units.length);
  return `${(bytes / 1024 ** step).toFixed(1)} ${units[step - 1]}`;
}

/** The date as the user's system writes it. */
export function dayOf(time: Date | string | number): string {
  return new Date(time).toLocaleDateString();
}

/** "Mar 5, 2026". */
export function shortDate(time: Date): string {
  return time.toLocaleDateString("en-US", { month: "short", day: "numeric", year: "numeric" });
}

/** How long ago, in the largest unit that fits; after a month the date. */
export function formatRelativeTime(time: string | number, now = Date.now()): string {
  const minutes = Math.floor((now - new Date(time).getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days > 30) return dayOf(time);
  if (days >= 1) return `${days}d ago`;
  if (hours >= 1) return `${hours}h ago`;
  return minutes >= 1 ? `${minutes}m ago` : "just now";
}

/** Ends a text with a full stop, unless it has an ending. */
export function asSentence(text: string): string {
  return /[.!?"”]$/.test(text.trim()) ? text.trim() : `${text.trim()}.`;
}
