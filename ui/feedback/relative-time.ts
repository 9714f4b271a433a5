/** How long ago, in the largest unit that fits; after a month the date. */
export function formatRelativeTime(time: string, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(time)) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days > 30) return new Date(time).toLocaleDateString();
  if (days >= 1) return `${days}d ago`;
  if (hours >= 1) return `${hours}h ago`;
  return minutes >= 1 ? `${minutes}m ago` : "just now";
}
