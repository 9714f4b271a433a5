import { onStudioEvent } from "../../bridge.ts";
import { useProjectStore } from "../../stores/project.ts";
import { usePageStatus } from "./page-status.ts";
import { printScript } from "./print-script.ts";

/** What the application menu asks of the script, in whatever room the user is. */
export function followScriptMenu(): () => void {
  const stops = [
    onStudioEvent("menu:import", () => onPage(() => usePageStatus.setState({ dialog: "import" }))),
    onStudioEvent("menu:printScript", () => onPage(printScript)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Goes to the Write tab first, where the page is. */
function onPage(command: () => void): void {
  if (usePageStatus.getState().view) {
    command();
    return;
  }
  const stop = usePageStatus.subscribe(({ view }) => {
    if (!view) return;
    stop();
    // The page is only just being put together.
    requestAnimationFrame(command);
  });
  useProjectStore.getState().setAppMode("write");
}
