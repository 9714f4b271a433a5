import { Button } from "../../kit/button.tsx";
import { Choices } from "../../kit/choices.tsx";
import { Menu } from "../../kit/menu.tsx";
import { useOpener } from "../../kit/opener.ts";
import styles from "./create-panel.module.css";
import { turnTo } from "./render.ts";
import { createModes, mainModes, modeOf } from "./render-modes.ts";
import { useCreateSettings } from "./settings.ts";

export function Engines() {
  const { id, badge, label, engine } = useCreateSettings(({ model }) => modeOf(model));
  const { open, press, close } = useOpener("menu");
  return (
    <div className={styles.engines}>
      <Choices
        label="Choose Your Engine"
        look="tiles"
        columns={4}
        choices={mainModes.map(modeOf).map((mode) => ({
          id: mode.id,
          label: `${mode.badge} ${mode.label}`,
          text: (
            <>
              <b>{mode.heading}</b>
              {mode.sub}
            </>
          ),
        }))}
        chosen={id}
        onChoose={turnTo}
      />
      <Button {...press} tone="quiet" size="small" opens>
        {mainModes.includes(id) ? "All models…" : `${badge} ${label} · ${engine}`}
      </Button>
      {open && (
        <Menu
          label="All models"
          at={open.at}
          focus={open.byKey ? "first" : "menu"}
          onClose={close}
          lines={createModes.map((mode) => ({
            label: `${mode.badge} ${mode.label} — ${mode.heading} · ${mode.engine}`,
            checked: mode.id === id,
            onChoose: () => turnTo(mode.id),
          }))}
        />
      )}
    </div>
  );
}
