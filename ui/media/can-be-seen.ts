/** Whether a video shows something, as far as is known yet. Where its pictures can't be decoded the browser plays the
 *  sound alone and reports no error. */
export function canBeSeen({ error, readyState, videoWidth }: HTMLVideoElement): boolean {
  return !error && (readyState === 0 || videoWidth > 0);
}
