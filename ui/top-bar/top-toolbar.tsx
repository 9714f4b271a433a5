/*
 * Draws the top bar: the open film with its undo, the tabs of the rooms, and the account. The room
 * comes from the project store and goes back there when a tab is chosen. The bar also hands over a
 * way to make a lifeless copy of itself as HTML, for the first look.
 */
import { useLayoutEffect, useRef } from "react";
import { closeProject } from "../film/film-commands.ts";
import { useFilmStatus } from "../film/film-status.ts";
import { shownAccelerator } from "../kit/accelerators.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { endFirstLook, keepFirstLook } from "../kit/first-look.ts";
import { Tabs } from "../kit/tabs.tsx";
import { Notice } from "../kit/toast.tsx";
import { type AppMode, useProjectStore } from "../stores/project.ts";
import { Account } from "./account.tsx";
import styles from "./top-toolbar.module.css";
import { useUndo } from "./use-undo.ts";

/**
 * The order counts: in the feedback mode, which has no tab of its own, only the first three are
 * offered.
 */
const rooms: { id: AppMode; label: string }[] = [
  { id: "write", label: "WRITE" },
  { id: "render", label: "CREATE" },
  { id: "direct", label: "DIRECT" },
  { id: "cast", label: "CAST" },
  { id: "edit", label: "EDIT" },
  { id: "compose", label: "COMPOSE" },
];

/** The strip across the top, the same in every room. */
export function TopToolbar() {
  const room = useProjectStore((state) => state.appMode);
  const bar = useRef<HTMLElement>(null);
  // A layout effect runs before the browser paints. The picture is not made here but whenever the
  // function given is called, from the bar as it stands then.
  useLayoutEffect(() => {
    endFirstLook();
    return keepFirstLook(() => drawnAgain(bar.current!));
  }, []);
  return (
    <header ref={bar} className={styles.bar}>
      <OpenFilm />
      <Tabs
        label="Rooms"
        tabs={room === "feedback" ? rooms.slice(0, 3) : rooms}
        selected={room}
        onSelect={(room) => useProjectStore.getState().setAppMode(room)}
      />
      <Account />
    </header>
  );
}

/** The bar as it will be when its film has been opened again, with the menu's button in its corner. It is only a picture:
 *  nobody may take it for the header, or find a button by its name that can't be pressed yet. */
function drawnAgain(bar: HTMLElement): string {
  // This element is never put into the document, so the changes below don't touch the real bar.
  const look = document.createElement("div");
  look.innerHTML = `<div class="${bar.className}">${bar.innerHTML}</div>`;
  // Must come before the labels are removed, since the menu's button is found by its label. It is
  // cloned because appending the button itself would take it out of the page.
  for (const menu of document.querySelectorAll("[aria-label=Menu]")) look.append(menu.cloneNode(true));
  for (const button of look.querySelectorAll("[aria-label]")) button.removeAttribute("aria-label");
  // Only direct children match, which is the undo button. The one that closes the project lies
  // deeper and keeps its state.
  for (const undo of look.querySelectorAll<HTMLButtonElement>(`.${styles.film} > button`))
    undo.disabled = true;
  return look.innerHTML;
}

function OpenFilm() {
  const name = useProjectStore((state) => state.currentProject?.name) ?? "Untitled Project";
  const isOpen = useProjectStore((state) => Boolean(state.currentProject?.path));
  const isChanged = useFilmStatus((state) => state.isChanged);
  // Each notice has its own id, used as its key, so a second undo mounts a new Notice even if the
  // words are the same.
  const { words, canUndo, isUndoing, undo, notice, forgetNotice } = useUndo();
  return (
    <div className={styles.film}>
      <div className={styles.name}>
        <b data-tip={isChanged ? `${name} — not on disk yet` : name}>{name}</b>
        <span className={styles.corner}>
          {isChanged && <i />}
          <IconButton
            icon="close"
            size="small"
            label={`Close Project (${shownAccelerator("CmdOrCtrl+W")})`}
            onClick={closeProject}
          />
        </span>
      </div>
      {isOpen && (
        <Button
          tone="quiet"
          size="small"
          icon="undo"
          data-tip={`${words} (${shownAccelerator("CmdOrCtrl+Z")})`}
          disabled={!canUndo}
          waiting={isUndoing}
          onClick={() => void undo()}
        >
          Undo
        </Button>
      )}
      {notice && <Notice key={notice.id} text={`↩ ${notice.text}`} onGone={forgetNotice} />}
    </div>
  );
}
