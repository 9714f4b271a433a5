const hour = 3_600_000;
const day = 24 * hour;
const week = 7 * day;

/** Which backups stay, given the times they were made: all of the last hour, then the newest of each hour for a
 *  day, of each day for a week, of the four latest weeks and of the twelve latest months. */
export function backupsToKeep(times: number[], now: number): Set<number> {
  const newestFirst = times.toSorted((a, b) => b - a);
  const aged = (over: number, upTo = Number.POSITIVE_INFINITY) =>
    newestFirst.filter((time) => now - time > over && now - time <= upTo);

  return new Set([
    ...aged(Number.NEGATIVE_INFINITY, hour),
    ...newestOfEach(aged(hour, day), (time) => Math.floor(time / hour)),
    ...newestOfEach(aged(day, week), (time) => Math.floor(time / day)),
    ...newestOfEach(aged(week), (time) => Math.floor(time / week)).slice(0, 4),
    ...newestOfEach(aged(4 * week), monthOf).slice(0, 12),
  ]);
}

function newestOfEach(newestFirst: number[], period: (time: number) => number): number[] {
  const seen = new Set<number>();
  return newestFirst.filter((time) => {
    const isFirst = !seen.has(period(time));
    seen.add(period(time));
    return isFirst;
  });
}

/** Hours, days and weeks are counted from 1970 in UTC; months are those of the film-maker's calendar. */
function monthOf(time: number): number {
  const date = new Date(time);
  return date.getFullYear() * 12 + date.getMonth();
}
