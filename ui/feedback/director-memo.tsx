import { useEffect, useState } from "react";
import { backendClient } from "../backend.ts";
import { Signs } from "../kit/signs.tsx";
import styles from "./feedback.module.css";

/** What the people behind the studio have to say to everybody. */
export function DirectorMemo() {
  const [memo, setMemo] = useState<string>();
  useEffect(() => {
    const read = backendClient.from("admin_settings").select("value").eq("key", "director_message");
    void read.maybeSingle().then(({ data }) => setMemo(data?.value ?? ""));
  }, []);
  return (
    <aside className={styles.memo}>
      <small>Internal Memo</small>
      <h2>
        <Signs>📽</Signs> From the Director
      </h2>
      <p>
        {memo === undefined
          ? "Loading…"
          : memo.trim()
            ? memo
            : "Nothing from the director yet — check back soon."}
      </p>
      <footer>Quillo Zurere · Beta</footer>
    </aside>
  );
}
