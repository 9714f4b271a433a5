import { useState } from "react";
import { Button } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { unfinishedNames } from "../create/kept-records.ts";
import { coverCenter } from "./cast-mode-memory.ts";
import styles from "./center.module.css";

/** The middle while nothing is open there. */
export function AuditionDropZone({ isDragOver }: { isDragOver: boolean }) {
  return (
    <div className={styles.dropScreen} data-awaits={isDragOver ? "" : undefined}>
      <Icon name="film" size={isDragOver ? 56 : 44} />
      <b>{isDragOver ? "Drop to Load Scene" : "Audition Screen"}</b>
      <p>{isDragOver ? "Release to open this scene for casting" : "Drag a scene here to start casting"}</p>
      {!isDragOver && <small>or double-click a role to view their details</small>}
      {!isDragOver && <Unfinished />}
    </div>
  );
}

/** Whoever was being made when the studio closed is one press away. */
function Unfinished() {
  const [names] = useState(() => unfinishedNames("board"));
  if (names.length === 0) return null;
  return (
    <Button size="small" onClick={() => coverCenter({ type: "createActor" })}>
      Go on with {new Intl.ListFormat("en").format(names)}
    </Button>
  );
}
