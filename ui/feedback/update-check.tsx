import { useEffect, useState } from "react";
import { bridge, onStudioEvent } from "../bridge.ts";
import { Button } from "../kit/button.tsx";
import { Signs } from "../kit/signs.tsx";
import styles from "./feedback.module.css";

/** A new version announces itself elsewhere; that there is none is told here. */
export function UpdateCheck() {
  const [state, setState] = useState<"idle" | "checking" | "up to date">("idle");
  useEffect(() => {
    const stops = [
      onStudioEvent("updater:no-update", () =>
        setState((state) => (state === "checking" ? "up to date" : state)),
      ),
      onStudioEvent("updater:update-available", () => setState("idle")),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  useEffect(() => {
    if (state === "idle") return;
    // Of a check that failed nothing is ever heard.
    const timer = setTimeout(() => setState("idle"), state === "checking" ? 30_000 : 4000);
    return () => clearTimeout(timer);
  }, [state]);

  return (
    <Button
      size="small"
      icon={state === "idle" ? "refresh" : undefined}
      data-tip="Check for app updates"
      waiting={state === "checking"}
      onClick={() => {
        setState("checking");
        bridge()?.checkForUpdates();
      }}
    >
      {state === "idle" && "Check for Updates"}
      {state === "checking" && "Checking…"}
      {state === "up to date" && (
        <span className={styles.latest}>
          <Signs>✓</Signs> You're on the latest version.
        </span>
      )}
    </Button>
  );
}
