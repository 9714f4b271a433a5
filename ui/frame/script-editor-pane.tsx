import { useEffect } from "react";
import { offerFirstFilm } from "../project/film-commands.ts";
import { ScriptEditor } from "../script-editor/script-editor.tsx";
import styles from "./rooms.module.css";

export function ScriptEditorPane({ isShown }: { isShown: boolean }) {
  useEffect(() => {
    if (isShown) offerFirstFilm();
  }, [isShown]);
  return (
    <div className={styles.full}>
      <ScriptEditor isShown={isShown} />
    </div>
  );
}
