/** Why Kling would refuse a clip of so many seconds; nothing where it wouldn't, or where nobody knows its length. */
export function restyleLengthTrouble(seconds: number): string | undefined {
  // Sound often lasts a little longer than the picture.
  if (seconds === 0 || (seconds > 2.9 && seconds < 15.2)) return undefined;
  const way = seconds > 15 ? " Shorten it on the timeline, and choose Apply Effect there." : "";
  return `Kling restyles clips of 3 to 15 seconds. This one has ${seconds.toFixed(1)}.${way}`;
}
