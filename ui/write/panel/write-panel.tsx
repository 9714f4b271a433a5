import { useEffect, useState } from "react";
import { syncLocationsFromScript, syncScriptCharacters } from "../../film/breakdown.ts";
import { Tabs } from "../../kit/tabs.tsx";
import { ProductionSetupPanel } from "../../look/production-setup-panel.tsx";
import { useProjectStore } from "../../stores/project.ts";
import { CharacterList } from "./character-list.tsx";
import styles from "./write-panel.module.css";

const tabs = [
  { id: "styles", label: "STYLES" },
  { id: "characters", label: "CHARACTERS" },
] as const;

/** Beside the script: how the film looks and who is in it. */
export function WritePanel() {
  const [tab, openTab] = useState<(typeof tabs)[number]["id"]>("styles");
  const film = useProjectStore((state) => state.currentProject?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every film brings a script of its own, and whoever opens the list wants nobody there who was only a slip of the pen.
  useEffect(() => {
    syncScriptCharacters();
    syncLocationsFromScript();
  }, [film, tab]);
  return (
    <div className={styles.panel}>
      <div className={styles.tabs}>
        <Tabs label="The film" look="line" tabs={tabs} selected={tab} onSelect={openTab} />
      </div>
      <div key={`${tab} ${film}`} className={styles.content}>
        {tab === "styles" ? <ProductionSetupPanel /> : <CharacterList />}
      </div>
    </div>
  );
}
