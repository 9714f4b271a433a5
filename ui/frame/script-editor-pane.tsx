import { useEffect } from "react";
import { offerFirstFilm } from "../project/film-commands.ts";
import { ScriptEditor } from "../script-editor/script-editor.tsx";
import styles from "./rooms.module.css";

export function ScriptEditorPane() {
  useEffect(offerFirstFilm, []);
  return (
    <div className={styles.full}>
      <ScriptEditor />
    </div>
  );
}
