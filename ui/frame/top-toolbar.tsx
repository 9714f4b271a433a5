import { bridge } from "../bridge.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { MenuButton } from "../kit/menu.tsx";
import { Tabs } from "../kit/tabs.tsx";
import { closeProject, goBack, openProject, requestNewProject } from "../project/film-commands.ts";
import { useFilmStatus } from "../project/film-status.ts";
import { flushProject, saveProject, saveProjectAs } from "../project/save-film.ts";
import { signOut } from "../sign-in/session.ts";
import { type AppMode, useProjectStore } from "../stores/project.ts";
import { fireWindowEvent } from "../window-events.ts";
import styles from "./top-toolbar.module.css";

const modes: { id: AppMode; label: string }[] = [
  { id: "write", label: "WRITE" },
  { id: "render", label: "CREATE" },
  { id: "direct", label: "DIRECT" },
  { id: "cast", label: "CAST" },
  { id: "edit", label: "EDIT" },
  { id: "compose", label: "COMPOSE" },
];

/** The strip across the top, the same in every room. */
export function TopToolbar() {
  const mode = useProjectStore((state) => state.appMode);
  const name = useProjectStore((state) => state.currentProject?.name);
  const hasFolder = useProjectStore((state) => Boolean(state.currentProject?.path));
  const isChanged = useFilmStatus((state) => state.isChanged);
  return (
    <header className={styles.bar}>
      <div className={styles.project}>
        <b>{name ?? "Untitled Project"}</b>
        {isChanged && <i data-tip="Not on disk yet" />}
        <MenuButton
          label="Project"
          icon="chevron-down"
          lines={[
            { label: "New Project…", onChoose: requestNewProject },
            { label: "Open…", onChoose: openProject },
            "separator",
            { label: "Save", onChoose: saveProject },
            { label: "Save As…", onChoose: saveProjectAs },
            "separator",
            { label: "Close Project", onChoose: closeProject },
          ]}
        />
        {hasFolder && (
          <IconButton
            icon="undo"
            label="Undo the last saved change"
            onClick={() => goBack(async () => bridge()!.projectUndo())}
          />
        )}
      </div>
      <Tabs
        label="Rooms"
        tabs={mode === "feedback" ? modes.slice(0, 3) : modes}
        selected={mode}
        onSelect={(mode) => useProjectStore.getState().setAppMode(mode)}
      />
      <div className={styles.user}>
        <Button tone="quiet" onClick={() => fireWindowEvent("open-my-renders")}>
          My Renders
        </Button>
        <Button
          tone="quiet"
          onClick={async () => {
            if ((await flushProject()).saved) await signOut();
          }}
        >
          Sign Out
        </Button>
      </div>
    </header>
  );
}
