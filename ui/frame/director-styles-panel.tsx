import { useEffect } from "react";
import { ProductionSetupPanel } from "../look/production-setup-panel.tsx";
import { offerOnAppBridge } from "../stores/app-bridge.ts";
import { useProjectStore } from "../stores/project.ts";
import styles from "./rooms.module.css";

export function DirectorStylesPanel() {
  const film = useProjectStore((state) => state.currentProject?.id);
  // The panel has no tabs to bring forward; who asks for its styles finds them already there.
  useEffect(() => offerOnAppBridge({ forceDirectorStylesTab: () => {} }), []);
  return (
    <div className={styles.full}>
      <ProductionSetupPanel key={film} isBrief />
    </div>
  );
}
