import { useEffect } from "react";
import type { ElementType } from "../../../common/screenplay/document.ts";
import { elementDigits, elementLabels } from "../../../common/screenplay/element-types.ts";
import { openProject } from "../../film/film-commands.ts";
import { useFilmStatus } from "../../film/film-status.ts";
import { isMac } from "../../kit/accelerators.ts";
import { Button } from "../../kit/button.tsx";
import { MenuButton } from "../../kit/menu.tsx";
import { Signs } from "../../kit/signs.tsx";
import { changeElementType } from "./change-element.ts";
import { usePageStatus } from "./page-status.ts";
import { saveWithFlash } from "./save-with-flash.ts";
import styles from "./script-editor.module.css";
import { useIsWriting } from "./write-for-me.ts";

export function ScriptToolbar() {
  const isSaving = useFilmStatus((state) => state.isSaving);
  const savedAt = usePageStatus((state) => state.savedAt);
  return (
    <header className={styles.toolbar}>
      <div className={styles.left}>
        <ElementTypeDropdown />
        {savedAt !== null && <SavedFlash key={savedAt} />}
      </div>
      <WriteItForMeButton />
      <div className={styles.right}>
        <Button tone="quiet" size="small" onClick={openProject}>
          Open
        </Button>
        <Button tone="quiet" size="small" disabled={isSaving} onClick={saveWithFlash}>
          {isSaving ? "Saving..." : "Save"}
        </Button>
        <Button tone="quiet" size="small" onClick={() => usePageStatus.setState({ dialog: "import" })}>
          Import
        </Button>
      </div>
    </header>
  );
}

function WriteItForMeButton() {
  const isWriting = useIsWriting();
  const isClosed = usePageStatus((state) => state.isTypingOut || state.plainText !== null);
  return (
    <Button
      size="small"
      icon="sparkle"
      data-tip="Describe an idea and we'll write the scene"
      disabled={isWriting || isClosed}
      onClick={() => usePageStatus.setState({ dialog: "write it for me", continueAt: null })}
    >
      Write it for me
    </Button>
  );
}

/** Names the kind of the current line and changes it. */
function ElementTypeDropdown() {
  const current = usePageStatus((state) => state.elementType);
  const isClosed = usePageStatus((state) => state.isTypingOut || state.plainText !== null);
  return (
    <MenuButton
      label="Element type"
      size="small"
      disabled={isClosed}
      lines={(Object.keys(elementLabels) as ElementType[]).map((type) => ({
        label: elementLabels[type],
        checked: type === current,
        keys: `${isMac ? "⌘" : "Ctrl+"}${elementDigits[type]}`,
        onChoose: () => changeElementType(type),
      }))}
    >
      {elementLabels[current]}
    </MenuButton>
  );
}

function SavedFlash() {
  useEffect(() => {
    const timer = setTimeout(() => usePageStatus.setState({ savedAt: null }), 2000);
    return () => clearTimeout(timer);
  }, []);
  return (
    <span className={styles.saved} role="status">
      <Signs>✓</Signs> Saved
    </span>
  );
}
