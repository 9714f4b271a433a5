import { appBridge } from "../stores/app-bridge.ts";
import { saveCastNow, useCastStore } from "../stores/cast.ts";

/** Many changes of the cast only change memory; a moment after the last one all of it goes to disk. */

const pause = 1500;
let timer: ReturnType<typeof setTimeout> | undefined;

export function keepCastSaved(): () => void {
  const stop = useCastStore.subscribe((cast, before) => {
    const isSame =
      cast.actors === before.actors &&
      cast.castAssignments === before.castAssignments &&
      cast.auditions === before.auditions;
    // What a film brings along when it is opened is on disk.
    if (isSame || appBridge.isLoadingProject) return;
    clearTimeout(timer);
    timer = setTimeout(sendWaitingCast, pause);
  });
  return () => {
    stop();
    sendWaitingCast();
  };
}

export function sendWaitingCast(): void {
  if (timer === undefined) return;
  clearTimeout(timer);
  timer = undefined;
  if (!appBridge.isLoadingProject) saveCastNow();
}
