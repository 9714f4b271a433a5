import type { ReactNode } from "react";
import { Tabs, type TabsProps } from "../kit/tabs.tsx";
import styles from "./tabbed-panel.module.css";

/** A panel beside the film: its tabs, and below them what the chosen one holds. */
export function TabbedPanel<Id extends string>({
  children,
  ...tabs
}: Omit<TabsProps<Id>, "look"> & { children: ReactNode }) {
  return (
    <div className={styles.panel}>
      <Tabs {...tabs} look="line" />
      {/* Each tab begins at its top. */}
      <div key={tabs.selected} className={styles.content}>
        {children}
      </div>
    </div>
  );
}
