import { useEffect, useState } from "react";
import { isMac } from "../../kit/accelerators.ts";
import { IconButton } from "../../kit/button.tsx";
import { getElementHints } from "./element-commands.ts";
import { goToPage, goToScene } from "./go-to.ts";
import { type Appearance, usePageStatus, zoomBy } from "./page-status.ts";
import styles from "./script-editor.module.css";

const commandKey = isMac ? "Cmd" : "Ctrl";

/** Says where the writer is, and which keys lead on from there. */
export function EditorStatusBar() {
  const { currentPage, totalPages, currentScene, appearance, zoom } = usePageStatus();
  const pages = Math.max(1, totalPages);
  const next = appearances[(appearances.indexOf(appearance) + 1) % appearances.length]!;
  return (
    <footer className={styles.status}>
      <Place
        words={`${Math.min(currentPage, pages)} of ${pages}`}
        tip="Double-click to go to page"
        onGo={goToPage}
      />
      <Place
        words={currentScene === null ? "No Scene" : `Scene ${currentScene}`}
        tip="Double-click to go to scene"
        onGo={goToScene}
      />
      <KeyHints />
      <button
        type="button"
        className={styles.appearance}
        data-tip={`Appearance: ${appearance} mode (click to cycle)`}
        onClick={() => usePageStatus.setState({ appearance: next })}
      >
        <AppearanceIcon appearance={appearance} />
        {appearance[0]!.toUpperCase() + appearance.slice(1)}
      </button>
      <span className={styles.zoom}>
        <IconButton
          icon="minus"
          size="small"
          label={`Zoom out (${commandKey}+-)`}
          onClick={() => zoomBy(-10)}
        />
        <span>{zoom}%</span>
        <IconButton icon="plus" size="small" label={`Zoom in (${commandKey}+=)`} onClick={() => zoomBy(10)} />
      </span>
    </footer>
  );
}

const appearances: Appearance[] = ["day", "night", "midnight"];

function AppearanceIcon({ appearance }: { appearance: Appearance }) {
  const paths = {
    day: "M8 11a3 3 0 1 0 0-6 3 3 0 0 0 0 6M8 1.5v1.2m0 10.6v1.2M1.5 8h1.2m10.6 0h1.2M3.4 3.4l.9.9m7.4 7.4.9.9m0-9.2-.9.9m-7.4 7.4-.9.9",
    night: "M13.3 9.6A5.7 5.7 0 0 1 6.4 2.7a5.7 5.7 0 1 0 6.9 6.9",
    midnight: "M12.3 10.6A5 5 0 0 1 6.2 4.5a5 5 0 1 0 6.1 6.1M12 2v3m-1.5-1.5h3",
  };
  return (
    <svg
      viewBox="0 0 16 16"
      width="14"
      height="14"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.4"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={paths[appearance]} />
    </svg>
  );
}

/** A double click, or a press by key, turns the words into a field for the number to go to. */
function Place({ words, tip, onGo }: { words: string; tip: string; onGo: (number: number) => void }) {
  const [isAsking, setAsking] = useState(false);
  if (!isAsking) {
    return (
      <button
        type="button"
        className={styles.place}
        data-tip={tip}
        onDoubleClick={() => setAsking(true)}
        onClick={(event) => event.detail === 0 && setAsking(true)}
      >
        {words}
      </button>
    );
  }
  return (
    <input
      className={styles.goTo}
      autoFocus
      inputMode="numeric"
      aria-label={tip.replace("Double-click to go", "Go")}
      onBlur={() => setAsking(false)}
      onKeyDown={(event) => {
        if (event.key === "Escape") setAsking(false);
        if (event.key !== "Enter") return;
        // The page has the focus before the key has done its work: it would part the line there.
        event.preventDefault();
        const number = Number.parseInt(event.currentTarget.value, 10);
        setAsking(false);
        if (number > 0) onGo(number);
      }}
    />
  );
}

function KeyHints() {
  const elementType = usePageStatus((state) => state.elementType);
  const isAtEnd = usePageStatus((state) => state.isAtEndOfBlock);
  const isKeyHeld = useCommandKeyHeld();
  const { tabAction, enterAction } = getElementHints(elementType);
  let hints: [key: string, meaning: string][] = [];
  if (isKeyHeld) hints = elementKeys;
  else if (isAtEnd) {
    hints = [
      ["Tab", tabAction],
      ["Enter", enterAction],
      [commandKey, "hold for Elements"],
    ];
  }
  return (
    <span className={styles.hints} data-all={isKeyHeld || undefined}>
      {hints.length === 0 && "Ready."}
      {hints.map(([key, meaning]) => (
        <span key={key}>
          <kbd>[{key}]</kbd> {meaning}
        </span>
      ))}
    </span>
  );
}

const elementKeys: [string, string][] = [
  ["0", "General"],
  ["1", "Scene Heading"],
  ["2", "Action"],
  ["3", "Character"],
  ["4", "Parenthetical"],
  ["5", "Dialogue"],
  ["6", "Transition"],
  ["7", "Shot"],
];

function useCommandKeyHeld(): boolean {
  const [isHeld, setHeld] = useState(false);
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const isDown = event.metaKey || event.ctrlKey;
      if (event.type === "keyup" || isDown) setHeld(isDown);
    };
    const letGo = () => setHeld(false);
    window.addEventListener("keydown", onKey, true);
    window.addEventListener("keyup", onKey, true);
    window.addEventListener("blur", letGo);
    return () => {
      window.removeEventListener("keydown", onKey, true);
      window.removeEventListener("keyup", onKey, true);
      window.removeEventListener("blur", letGo);
    };
  }, []);
  return isHeld;
}
