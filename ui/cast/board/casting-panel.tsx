import { Tabs } from "../../kit/tabs.tsx";
import { ActorsTab } from "./actors-tab.tsx";
import { useBoard } from "./board.ts";
import { useCenterState } from "./cast-mode-memory.ts";
import styles from "./panel.module.css";
import { ScenesTab } from "./scenes-tab.tsx";

const tabs = [
  { id: "scenes", label: "Scenes" },
  { id: "actors", label: "Actors" },
] as const;

/** Everything that is dragged into the middle. */
export function CastingPanel() {
  const isEmpty = useCenterState().type === "empty";
  const tab = useBoard((state) => state.tab) ?? (isEmpty ? "scenes" : "actors");
  return (
    <div className={styles.column}>
      <div className={styles.tabs}>
        <Tabs
          label="To cast"
          look="line"
          tabs={tabs}
          selected={tab}
          onSelect={(tab) => useBoard.setState({ tab })}
        />
      </div>
      {tab === "scenes" ? (
        <div className={styles.scroll}>
          <ScenesTab />
        </div>
      ) : (
        <ActorsTab />
      )}
    </div>
  );
}
