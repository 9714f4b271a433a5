import type { ReactNode } from "react";
import { useProjectStore } from "../stores/project.ts";
import styles from "./empty-monitor.module.css";
import { LookSwatch } from "./look-swatch.tsx";

/** Words in place of a film, on a frame of the film's look. */
export function EmptyMonitor({ title, children }: { title: ReactNode; children: ReactNode }) {
  const look = useProjectStore((state) => state.currentProject?.settings.lookStyle);
  return (
    <div className={styles.empty} data-neutral>
      <LookSwatch look={look || "cinematic"} />
      <b>{title}</b>
      <p>{children}</p>
    </div>
  );
}
