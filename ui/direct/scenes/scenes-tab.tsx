import { Tabs } from "../../kit/tabs.tsx";

/** The only tab of a panel of scenes: it names the panel as the tabs beside it name theirs. */
export function ScenesTab() {
  return (
    <Tabs
      label="Panel"
      look="line"
      tabs={[{ id: "scenes", label: "SCENES" }]}
      selected="scenes"
      onSelect={() => {}}
    />
  );
}
