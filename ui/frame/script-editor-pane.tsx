import { useEffect } from "react";
import { offerFirstFilm } from "../film/film-commands.ts";
import { ScriptEditor } from "../write/page/script-editor.tsx";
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
