/** The date and the time on the film-maker's clock as they stand in names of files: "2026-03-14", "15-09-26". */
export function localTime(time: number): [date: string, time: string] {
  const date = new Date(time);
  const joined = (...parts: number[]) => parts.map((part) => String(part).padStart(2, "0")).join("-");
  return [
    `${String(date.getFullYear()).padStart(4, "0")}-${joined(date.getMonth() + 1, date.getDate())}`,
    joined(date.getHours(), date.getMinutes(), date.getSeconds()),
  ];
}
